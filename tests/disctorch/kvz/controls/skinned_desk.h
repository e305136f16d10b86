/*
 * Gives tests a skin made of records and reads pixels back from the composed form. PutOn writes
 * the records out as a skin file and loads the result into the container, so each skin has passed
 * the writer and the reader before a control wears it.
 */
#pragma once

#include "../../../platform/ui/control/desk.h"
#include "disctorch/kvz/skin/skinned.h"
#include "tests/support/drawn.h"

namespace disctorch {

// A form whose controls may get a skin.
class SkinnedDesk : public Desk {
protected:
    static KvzSkinRecord Record(const std::string& name, std::vector<TColor> colors = {}, std::vector<int> data = {})
    {
        KvzSkinRecord record;
        record.name = name;
        record.colors = std::move(colors);
        record.data = std::move(data);
        return record;
    }
    void PutOn(std::vector<KvzSkinRecord> records)
    {
        KvzSkinFile skin;
        skin.records = std::move(records);
        container.Load(skin.Write());
    }

    // The button stays down; ending the press is left to the test.
    void Hold(TControl* control, TPoint place, Milliseconds time)
    {
        person.MoveTo({control, place});
        person.Press();
        Clock::Main().Advance(time);
    }

    // As it is seen on the form.
    TColor PixelOf(const TControl* control, TPoint place)
    {
        uint32_t const pixel = form.Compose().Pixel(control->Left() + place.x, control->Top() + place.y);
        return Hex(pixel & 0xFFFFFF);
    }

    TKVZSkinContainer container{nullptr};
};

}
