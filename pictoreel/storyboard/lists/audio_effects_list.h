/*
 * Declares a list of sound effects whose catalogue is made anew from the chosen types. A change of
 * EffectsTypes alters the catalogue, but the items on display stay until Fill is called.
 */
#pragma once

#include "effect_list.h"

namespace pictoreel {

enum tagAudioEffectsType { aetAmplitude, aetDelay, aetTimePitch, aetInvert, aetFilters };

class TAudioEffectListItem : public TStaticListItem {
public:
    using TStaticListItem::TStaticListItem;

    // -1 until AddItem sets it, which gives a negative picture index.
    int EffectID = -1;

protected:
    int PictureIndex() const override;
};

// Kinds of sound effects.
class TAudioEffectListView : public EffectList<TStaticListView, TAudioEffectListItem> {
public:
    explicit TAudioEffectListView(TComponent* owner);

    // What the catalogue has; Fill shows it.
    Property<Set<tagAudioEffectsType>> EffectsTypes{
        this, {aetAmplitude, aetDelay, aetTimePitch, aetInvert, aetFilters}, &TAudioEffectListView::MakeCatalogue};

private:
    void MakeCatalogue();
};

}
