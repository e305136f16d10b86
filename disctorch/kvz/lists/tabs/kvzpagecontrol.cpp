#include "kvzpagecontrol.h"

namespace disctorch {
namespace {

// A skin has six pictures for each look of a tab, and says how far its caption moves down.
constexpr int kPieces = 6, kLooks = 4;
constexpr int kSelected = 1, kHot = 2;

}

bool TKVZPageControl::Accepts(const TKVZSkinElement& element) const
{
    return element.GetPictures().Count() >= kPieces * kLooks && element.GetData(kLooks - 1) != TKVZSkinElement::kNoData;
}

void TKVZPageControl::SkinChanged()
{
    if (const TKVZSkinElement* const element = Element()) {
        Color = element->GetColor(0);
        BorderColor = element->GetColor(1);
    }
    TakeSkinFont();
    Skinned::SkinChanged();
}

void TKVZPageControl::Paint()
{
    bool const flat = BorderStyle != sRect3D || Element();
    TRect const page{0, StripBottom() - 1, Width(), Height()};
    canvas_.FillRect(page, Color);
    canvas_.FrameRect(page, flat ? BorderColor : clBtnHighlight, flat ? BorderColor : clBtnShadow);

    canvas_.Font = Font;
    auto const paint = [this](int tab) { Element() ? PaintSkinTab(tab) : PaintPlainTab(tab); };
    for (int tab = 0; tab < static_cast<int>(Tabs().size()); tab++)
        if (tab != ActiveTab())
            paint(tab);
    if (ActiveTab() >= 0)
        paint(ActiveTab());
}

// Corners and a middle above, sides and a middle below.
void TKVZPageControl::PaintSkinTab(int tab)
{
    int const look = (tab == ActiveTab() ? kSelected : 0) + (tab == HotTab() ? kHot : 0);
    TRect rect = GetTabRect(tab);
    if (tab != ActiveTab())
        rect.bottom--;
    const SkinPictures& pictures = Element()->GetPictures();
    auto const pieces = pictures.Pieces(look * kPieces, kPieces, pictures.Count() / 2);
    TRect const top{rect.left, rect.top, rect.right, rect.top + pieces[0].Height()};
    DrawSkinBarHorz(canvas_, top, std::span(pieces).first(3), true);
    DrawSkinBarHorz(canvas_, {rect.left, top.bottom, rect.right, rect.bottom}, std::span(pieces).last(3), true);
    PaintContent(tab, GetTabRect(tab).Moved(0, Element()->GetData(look)));
}

// The active tab is larger and open to its page; the one under the pointer has cut corners.
void TKVZPageControl::PaintPlainTab(int tab)
{
    bool const active = tab == ActiveTab();
    bool const hot = tab == HotTab();
    TRect rect = GetTabRect(tab);
    if (active)
        rect = {rect.left - 2, rect.top - 2, rect.right + 2, rect.bottom};
    else
        rect.bottom--;
    int const cut = hot ? 2 : 0;
    int const right = rect.right - 1;
    int const bottom = rect.bottom - 1;
    TPoint const corners[] = {{rect.left, bottom}, {rect.left, rect.top + cut}, {rect.left + cut, rect.top},
        {right - cut, rect.top}, {right, rect.top + cut}, {right, bottom}};
    bool const flat = BorderStyle != sRect3D;
    canvas_.Polygon(corners, clNone, Color);
    if (active)
        canvas_.FillRect({rect.left + 1, bottom, right, rect.bottom}, Color);
    canvas_.Polyline(std::span(corners).first(4), flat ? BorderColor : clBtnHighlight);
    TColor const shadow = flat ? BorderColor : hot ? cl3DDkShadow : clBtnShadow;
    canvas_.Polyline(std::span(corners).last(3), shadow);
    canvas_.SetPixel(right, bottom, shadow); // lines leave out their end
    PaintContent(tab, rect.Moved(0, hot && !active ? -1 : 0));
}

void TKVZPageControl::PaintContent(int tab, const TRect& rect)
{
    const TTabSheet& page = *Tabs()[tab];
    TRect text = rect;
    if (Images && page.ImageIndex >= 0) {
        Images->Draw(canvas_, rect.left + 6, rect.Centre().y - Images->Height() / 2, page.ImageIndex);
        text.left += Images->Width() + 6;
    }
    canvas_.TextRect(text, *page.Caption, {.horizontal = taCenter, .vertical = taVerticalCenter, .mnemonic = true});
    if (tab == ActiveTab() && Focused())
        canvas_.FocusRect(text.Inset(3));
}

}
