#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/widgets/edit.h"

namespace disctorch {

struct FieldLook {
    TKVZBorderStyle style;
    TColor face, border;
    bool active;
};
void DrawField(TCanvas& canvas, const TRect& rect, const FieldLook& look);

// Text to edit in a sunken frame. The skin element links to the frame, which several kinds of fields share.
template <std::derived_from<TCustomEdit> Base>
class Field : public Skinned<Base> {
public:
    explicit Field(TComponent* owner) : Skinned<Base>(owner)
    {
        Base::BorderStyle = bsNone;
        this->Color = clNone;
    }

    Property<TKVZBorderStyle> Style{this, sRect3D, &Field::LookChanged};
    // Active: the pointer is on the field, or it has the focus. The 3D style has its own borders.
    Property<TColor> BorderColor{this, clBtnShadow, &Field::LookChanged};
    Property<TColor> ActiveBorderColor{this, clBtnShadow, &Field::LookChanged};
    Property<TColor> FaceColor{this, clWindow};
    Property<TColor> ActiveFaceColor{this, clWindow};

    using TControl::SetBounds;
    // At least as high as the text needs.
    void SetBounds(int left, int top, int width, int height) override
    {
        Skinned<Base>::SetBounds(left, top, width, std::max(height, LeastHeight()));
    }
    bool Has(TPoint point) const override
    {
        return Skinned<Base>::Has(point) && (this->Element() || !IsCutOff(point, this->ClientRect(), Border()));
    }
    void MouseEnter() override { Skinned<Base>::MouseEnter(), this->Invalidate(); }
    void MouseLeave() override { Skinned<Base>::MouseLeave(), this->Invalidate(); }

protected:
    static constexpr int kPlainFrame = 3;

    bool Accepts(const TKVZSkinElement& element) const override
    {
        return element.GetLink(0) && HasActiveFrame(element.GetLink(0)->GetPictures());
    }
    void SkinChanged() override
    {
        this->TakeSkinFont();
        this->SetHeight(this->Height());
        this->LayOut();
        Skinned<Base>::SkinChanged();
    }
    virtual void LookChanged() { this->Invalidate(); }

    bool Hot() const { return this->Enabled() && this->MouseInside(); }
    bool Active() const { return this->Enabled() && (this->MouseInside() || this->ContainsFocus()); }

    virtual int LeastHeight() const { return this->LineHeight() + 2 + this->Height() - InsideFrame().Height(); }
    TRect InsideFrame() const
    {
        auto* const element = this->Element();
        if (!element)
            return this->ClientRect().Inset(kPlainFrame);
        return InsideOfFrame(this->ClientRect(), element->GetLink(0)->GetPictures());
    }
    TRect Inside() const override
    {
        TRect inside = InsideFrame();
        if (auto* element = this->Element()) {
            inside.left += element->GetShift(0);
            inside.right -= element->GetShift(1);
        }
        return inside;
    }
    TColor TextColor() const override { return this->Enabled() ? this->Font->color : cl3DDkShadow; }
    TColor Face(bool active) const
    {
        if (auto* element = this->Element())
            return element->GetLink(0)->GetColor(active);
        return active ? ActiveFaceColor : FaceColor;
    }
    // Some kinds of fields never have round corners.
    virtual bool IsSquare() const { return false; }
    virtual FrameOf FrameKind() const { return FrameOf::kField; }
    TKVZBorderStyle Border() const { return IsSquare() && Style == sFlatRoundRect ? sFlatRect : *Style; }

    void PaintFrame()
    {
        TRect const rect = this->ClientRect();
        bool const active = Active();
        if (auto* element = this->Element())
            DrawActiveFrame(this->canvas_, rect, element->GetLink(0)->GetPictures(), active, Face(active), FrameKind());
        else if (!this->DrawThemeRect(this->canvas_, rect, "EDIT", 11, 10))
            DrawField(this->canvas_, rect, {Border(), Face(active), active ? ActiveBorderColor : BorderColor, active});
    }
    void Paint() override
    {
        PaintFrame();
        Base::Paint();
    }
};

}
