/*
 * Builds the catalogue of sound effects from a fixed table, leaving out the types that
 * EffectsTypes lacks, and picks the picture for each item.
 */
#include "audio_effects_list.h"

namespace pictoreel {
namespace {

constexpr int kFirstEffect = 900; // has the first picture

// Indexed by tagAudioEffectsType, so the order must be that of the enum.
constexpr const char* kCategories[] = {"Amplitude", "Delay effects", "Time/Pitch", "Invert", "Filters"};

// Rows of one type must stay together, because EffectsByCategory starts a new category wherever
// the name changes.
constexpr struct {
    tagAudioEffectsType type;
    int id;
    const char* name;
} kEffects[] = {
    {aetAmplitude, 900, "Amplify"},
    {aetAmplitude, 904, "Compressor"},
    {aetAmplitude, 905, "Expander"},
    {aetAmplitude, 908, "Fade"},
    {aetAmplitude, 911, "Normalize"},
    {aetAmplitude, 914, "Silence"},
    {aetAmplitude, 916, "Vibrato"},
    {aetDelay, 902, "Flanger"},
    {aetDelay, 903, "Chorus"},
    {aetDelay, 906, "Delay"},
    {aetDelay, 907, "Phaser"},
    {aetDelay, 913, "Reverb"},
    {aetTimePitch, 912, "Pitch shift"},
    {aetTimePitch, 915, "Time stretch"},
    {aetInvert, 909, "Invert"},
    {aetFilters, 901, "Band filter"},
    {aetFilters, 910, "Noise remover"},
};

}

int TAudioEffectListItem::PictureIndex() const
{
    int const index = EffectID - kFirstEffect;
    // Effect 904 has picture 4 in the icon view and picture 0 in other views. Without an effect
    // the index stays negative.
    return index < 0 || InIconView() ? index : 0;
}

TAudioEffectListView::TAudioEffectListView(TComponent* owner) : EffectList(owner)
{
    MakeCatalogue();
}

void TAudioEffectListView::MakeCatalogue()
{
    effects_.clear();
    for (auto const& [type, id, name] : kEffects)
        if (EffectsTypes->Has(type))
            effects_.push_back({id, name, kCategories[type]});
}

}
