#pragma once

#include "platform/ui/pack/skin_control.h"

namespace pictoreel {

using namespace ui;

enum TKVZAlignText { altLeft, altRight, altCenter, altWidth };

// Text to read, with links to click. Tags in it change how it looks from there on:
//
//     <u> <s>                   underlined, struck out, until <~u> <~s>
//     <c=255>                   in a colour
//     <l=target> ... <~l>       a link
//     <lnu> <lns> <lnc=255>     the same for links, until <~lnu> <~lns>
//     <lau> <las> <lac=255>     for the link under the pointer
//     <sk> <lnsk> <lask>        each of the three as at the beginning
class TKVZRichEdit : public TspGraphicSkinControl {
public:
    explicit TKVZRichEdit(TComponent* owner);

    Property<std::string> Text{this, "", &TKVZRichEdit::TextChanged};
    Property<TKVZAlignText> AlignText{this, altLeft};
    Property<bool> Transparent{this, true}; // else the skin's picture lies behind
    Property<std::string> SkinDataNameLink{this, "stdlabel"};

    // The target is opened afterwards unless the handler takes that back.
    Closure<void(TComponent*, const std::string& link, const std::string& text, bool& open)> OnLinkClick;
    Closure<void(TComponent*, const std::string& link, const std::string& text)> OnLinkEnter, OnLinkLeave;

    static constexpr int kNoLink = -1;
    int HitTest(TPoint place) const; // the number of the link that lies there

    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { pressed_ = kNotPressed; }
    void MouseLeave() override;

protected:
    void Paint() override;

private:
    enum Look { kNormal, kLink, kHotLink, kLooks };
    static constexpr int kNotPressed = -2;
    struct Link {
        std::string target;
        std::string text;
    };
    // Letters of one look without a blank between them, or one blank.
    struct Run {
        std::string text;
        TFont font;
        int link;
        TRect place;
    };
    struct Content {
        std::vector<Run> runs;
        std::vector<Link> links;
    };
    class Parser;
    void TextChanged();
    TFont FontOf(Look look) const;
    Content LayOut() const;
    void PlaceLine(std::span<Run> line, int top, int blank) const;

    int hot_ = kNoLink;
    int pressed_ = kNotPressed; // the link, or none, where the button went down
};

}
