#include "kvzpagecontrol.h"

#include "platform/graphics/orientation.h"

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

void TKVZPageControl::DrawPages(const TRect& rect)
{
    bool const flat = BorderStyle != sRect3D || Element();
    canvas_.FillRect(rect, Color);
    canvas_.FrameRect(rect, flat ? BorderColor : clBtnHighlight, flat ? BorderColor : clBtnShadow);
}

void TKVZPageControl::DrawTab(int tab, TRect rect, bool active)
{
    if (Element())
        PaintSkinTab(tab);
    else
        PaintPlainTab(tab, rect, active);
}

// Corners and a middle above, sides and a middle below. Skins hold tabs that stand on their page.
void TKVZPageControl::PaintSkinTab(int tab)
{
    using graphics::Orientation;
    constexpr Orientation kTurns[] = {
        Orientation::Normal, Orientation::FlipVertical, Orientation::Transpose, Orientation::Rotate90};
    Orientation const turn = kTurns[TabPosition];
    int const look = (tab == ActiveTab() ? kSelected : 0) + (tab == HotTab() ? kHot : 0);
    TRect const rect = TowardsPage(GetTabRect(tab), tab == ActiveTab() ? 0 : -1);
    TSize const size = SwapsSides(turn) ? TSize{rect.Height(), rect.Width()} : rect.Size();
    const SkinPictures& pictures = Element()->GetPictures();
    auto const pieces = pictures.Pieces(look * kPieces, kPieces, pictures.Count() / 2);

    TBitmap standing(size.width, size.height);
    TCanvas canvas(standing);
    int const top = pieces[0].Height();
    DrawSkinBarHorz(canvas, {0, 0, size.width, top}, std::span(pieces).first(3), true);
    DrawSkinBarHorz(canvas, {0, top, size.width, size.height}, std::span(pieces).last(3), true);
    TBitmap turned(rect.Width(), rect.Height());
    graphics::Reorient(standing.View(), turn, turned.Target());
    canvas_.Draw(rect.left, rect.top, turned);
    PaintContent(tab, GetTabRect(tab).Moved(0, Element()->GetShift(look)));
}

// The active tab is open to its page; the one under the pointer has cut corners.
void TKVZPageControl::PaintPlainTab(int tab, TRect rect, bool active)
{
    bool const hot = tab == HotTab();
    bool const flat = BorderStyle != sRect3D;
    if (!active)
        rect = TowardsPage(rect, -1);
    int const cut = hot ? 2 : 0;
    bool const across = TabPosition == tpTop || TabPosition == tpBottom;
    int const end = (across ? rect.Width() : rect.Height()) - 1;
    int const page = (across ? rect.Height() : rect.Width()) - 1;
    // Along the strip, and from the tab's outer edge towards the page.
    auto const at = [&](int along, int inwards) -> TPoint {
        switch (*TabPosition) {
        case tpBottom:
            return {rect.left + along, rect.bottom - 1 - inwards};
        case tpLeft:
            return {rect.left + inwards, rect.top + along};
        case tpRight:
            return {rect.right - 1 - inwards, rect.top + along};
        default:
            return {rect.left + along, rect.top + inwards};
        }
    };
    TPoint const corners[] = {at(0, page), at(0, cut), at(cut, 0), at(end - cut, 0), at(end, cut), at(end, page)};
    TColor const light = flat ? BorderColor : clBtnHighlight;
    TColor const shadow = flat ? BorderColor : hot ? cl3DDkShadow : clBtnShadow;
    bool const outer_is_lit = TabPosition == tpTop || TabPosition == tpLeft;
    canvas_.Polygon(corners, clNone, Color);
    if (active)
        canvas_.Line(at(1, page), at(end, page), Color);
    canvas_.Polyline(std::span(corners).first(3), light);
    canvas_.Line(corners[2], corners[3], outer_is_lit ? light : shadow);
    canvas_.Polyline(std::span(corners).last(3), shadow);
    canvas_.SetPixel(corners[5].x, corners[5].y, shadow); // lines leave out their end
    PaintContent(tab, rect.Moved(0, hot && !active ? -1 : 0));
}

void TKVZPageControl::PaintContent(int tab, const TRect& rect)
{
    TRect text = rect;
    if (int const image = ImageOf(tab); image >= 0) {
        Images->Draw(canvas_, rect.left + 6, rect.Centre().y - Images->Height() / 2, image);
        text.left += Images->Width() + 6;
    }
    canvas_.TextRect(
        text, *Tabs()[tab]->Caption, {.horizontal = taCenter, .vertical = taVerticalCenter, .mnemonic = true});
    if (tab == ActiveTab() && Focused())
        canvas_.FocusRect(text.Inset(3));
}

}
