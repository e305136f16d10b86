#pragma once

#include "field.h"

#include "platform/ui/widgets/memo.h"

namespace disctorch {

// One line of text. Without the focus its beginning shows.
class TKVZEdit : public Field<TEdit> {
public:
    explicit TKVZEdit(TComponent* owner) : Field(owner) { MaxLength = -1; }

    TNotifyEvent OnFocus; // with each SetFocus, also of an edit that has it; not with a click

    void SetFocus() override
    {
        Field::SetFocus();
        OnFocus(this);
    }
    void DoExit() override
    {
        ScrollTo({});
        Field::DoExit();
    }

protected:
    std::string ElementName() const override { return "TKVZEdit"; }
    void ShowCaret() override
    {
        Field::ShowCaret();
        if (!Focused())
            ScrollTo({});
    }
};

// Many lines of text.
class TKVZMemo : public Field<TMemo> {
public:
    using Field::Field;

    Property<TKVZBorderStyle>& BorderStyle = Style;

protected:
    std::string ElementName() const override { return "TKVZMemo"; }
    int LeastHeight() const override { return 0; }
    bool IsSquare() const override { return true; }
    FrameOf FrameKind() const override { return FrameOf::kBox; }
    // With a skin as far from all sides as its first corner is large.
    TRect Inside() const override
    {
        auto* const element = Element();
        if (!element)
            return Field::Inside();
        const TBitmap& corner = element->GetLink(0)->GetPictures()[0];
        return ClientRect().Inset(corner.Width(), corner.Height());
    }
    void SkinChanged() override
    {
        Field::SkinChanged();
        PlaceBars();
    }
};

}
