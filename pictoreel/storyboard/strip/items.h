#pragma once
// What a storyboard shows: slides, each with the transition into the next one. Every change of them shows at once.

#include "platform/com/unknown.h"
#include "platform/ui/control/control.h"

namespace pictoreel {

using namespace ui;

class SBItem;

enum SBItemType { sbiFrame, sbiTransition, sbiNone };

class SBPart {
protected:
    TControl* const storyboard_;

public:
    SBPart(SBItem* item, TControl* storyboard) : storyboard_(storyboard), Item(item) { }

    SBItem* const Item;
    Property<double> Duration{storyboard_, 0}; // in the timeline's unit
    Property<bool> Enabled{storyboard_, true}; // else the mouse can't select it
    Property<std::string> Hint{storyboard_, ""};
};

class SBFrame : public SBPart {
public:
    using SBPart::SBPart;

    Property<TBitmap> Picture{storyboard_, {}};
    void SetImage(IUnknown* frame); // the picture from a media frame, or none
    Property<std::string> Text{storyboard_, ""}; // shown where there is no picture
    Property<std::string> Caption{storyboard_, ""};
    // Badges.
    Property<bool> Effect{storyboard_, false};
    Property<bool> ColorCorrection{storyboard_, false};
};

class SBTransition : public SBPart {
public:
    using SBPart::SBPart;

    Property<int> Type{storyboard_, -1}; // its id in the image-compose server; -1 is none
    bool HasEffect() const { return Type != -1 && Duration > 0; }
};

class SBItem : public Referable {
public:
    explicit SBItem(TControl* storyboard) : Frame(this, storyboard), Transition(this, storyboard) { }

    SBFrame Frame;
    SBTransition Transition;
};

}
