#pragma once
// What gives a control its look from a skin. A control names its element, draws itself with it or without, and may take
// colours and fonts over from it:
//
//     class TKVZPanel : public Skinned<TCustomControl> {
//         std::string ElementName() const override { return "TKVZPanel"; }
//         void SkinChanged() override; // takes colours over; calls the inherited one
//         void Paint() override; // if (auto* element = Element()) ...
//     };

#include "kvzskincontainer.h"

#include "platform/ui/control/application.h"
#include "platform/ui/control/win_control.h"

namespace disctorch {

// For controls and menus alike.
template <std::derived_from<TComponent> Base>
class Skinned : public Base {
public:
    using Base::Base;

    TKVZSkinContainer* SkinContainer() const { return container_; }
    void SetSkinContainer(TKVZSkinContainer* container)
    {
        if (container == SkinContainer())
            return;
        TKVZSkinContainer::Listener const changed(this, &Skinned::ContainerChanged);
        if (container_)
            container_->UnregisterComponent(changed);
        container_ = container;
        DressParts();
        if (container_)
            container_->RegisterComponent(changed);
        SkinChanged();
    }
    // Chooses a variant: "TKVZPanel_Top" for a panel with "_Top". A skin without it gives the plain element.
    const std::string& SkinPostfix() const { return postfix_; }
    void SetSkinPostfix(const std::string& postfix)
    {
        if (std::exchange(postfix_, postfix) == postfix)
            return;
        DressParts();
        SkinChanged();
    }

protected:
    virtual std::string ElementName() const = 0;
    // False when the element lacks something that the control needs; then the control has its own look.
    virtual bool Accepts(const TKVZSkinElement&) const { return true; }

    // Valid until the skin changes. Nothing means the control's own look.
    const TKVZSkinElement* Element() const
    {
        if (!container_)
            return nullptr;
        std::string const name = ElementName();
        const TKVZSkinElement* element = container_->FindSkinElement(name + postfix_);
        if (!element)
            element = container_->FindSkinElement(name);
        return element && Accepts(*element) ? element : nullptr;
    }

    // A control that is made of others dresses them here.
    virtual void DressParts() { }
    void Dress(auto&... parts) const
    {
        (parts.SetSkinContainer(SkinContainer()), ...);
        (parts.SetSkinPostfix(postfix_), ...);
    }

    void TakeSkinFont()
    {
        if (auto* element = Element(); element && element->GetFont(0))
            this->Font = *element->GetFont(0);
    }
    // Both or none.
    void TakeSkinFonts(Property<TFont>& hot_font)
    {
        if (auto* element = Element(); element && element->GetFont(1)) {
            this->Font = *element->GetFont(0);
            hot_font = *element->GetFont(1);
        }
    }

    // There is another element now, or none.
    virtual void SkinChanged() { Redraw(); }

    // Draws a part as the desktop does, when controls without a skin shall look like that.
    bool DrawThemeRect(TCanvas& canvas, const TRect& rect, std::string_view kind, int part, int state) const
    {
        ZERIVozezAdaruri* const themes = container_ && container_->UseTheme() ? container_->ThemeManager() : nullptr;
        return themes && !Element() && themes->DrawThemeRect(canvas, rect, kind, part, state);
    }

private:
    // Another theme leaves the colours alone that the program has set since the skin came.
    void ContainerChanged(TKVZSkinContainer::Change change)
    {
        if (change == TKVZSkinContainer::kSkin)
            SkinChanged();
        else
            Redraw();
    }
    // Menus are drawn whenever they open.
    void Redraw()
    {
        if constexpr (std::derived_from<Base, TControl>)
            this->Invalidate();
    }

    Ref<TKVZSkinContainer> container_;
    std::string postfix_;
};

// How elements set the colour and the font of a control: by the number at that index, -1 leaves the control's own, 0
// gives it the element's first, and any other its parent's.
void TakeColor(TControl& control, const TKVZSkinElement& element, int index);
void TakeFont(TControl& control, const TKVZSkinElement& element, int index);

// Asked about a key that the control has no use for: with pass_on the form may take it as a shortcut or for its default
// button.
using TKVZShortCutEvent = Closure<void(TComponent* sender, TKey key, TShiftState shift, bool& pass_on)>;
// Without a listener the form may have all but the control's own. Tab is never asked about.
bool KeepsKey(TComponent* sender, const TKVZShortCutEvent& event, TKey key, TShiftState shift);

// A control that looks different under the pointer and with the focus.
class SkinnedControl : public Skinned<TCustomControl> {
public:
    explicit SkinnedControl(TComponent* owner) : Skinned(owner) { ControlStyle = {csCaptureMouse, csDoubleClicks}; }

    void MouseEnter() override { Skinned::MouseEnter(), Invalidate(); }
    void MouseLeave() override { Skinned::MouseLeave(), Invalidate(); }
    void DoEnter() override { Skinned::DoEnter(), Invalidate(); }
    void DoExit() override { Skinned::DoExit(), Invalidate(); }

protected:
    bool Hot() const { return Enabled() && MouseInside(); }
    bool HasFocus() const { return Enabled() && TabStop && ContainsFocus(); }
    bool Active() const { return Hot() || HasFocus(); }
};

}
