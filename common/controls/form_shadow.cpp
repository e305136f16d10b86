/*
 * Builds a shadow picture from a colour picture and an opacity picture, and keeps the window that
 * shows it around and below its form. The look comes from the caller or else from the skin, and
 * each change of it runs through MakeShadow, which ends in Follow. A hook on the form also leads
 * to Follow, at once or after a short timer. Painting stretches the finished picture to the
 * current size.
 */
#include "form_shadow.h"

#include "common/controls/skin_records.h"
#include "platform/ui/control/application.h"

#include <utility>

namespace common {
namespace {

// The ends of a row or column of pixels keep their places; between them one pixel is repeated.
int SourceOf(int at, int length, int source_length, int last_of_begin, int end_length)
{
    // With a source of 20, a last begin pixel of 5 and an end of 6, a length of 100 maps 3 to 3,
    // 50 to 6 and 95 to 15. The clamp keeps odd points inside the source, which must not be empty;
    // Paint sees to that.
    int const source = at > length - end_length ? at + source_length - length : std::min(at, last_of_begin + 1);
    return std::clamp(source, 0, source_length - 1);
}

TBitmap Stretched(const TBitmap& shadow, TPoint left_bottom, TPoint right_top, TSize size)
{
    TBitmap picture(size.width, size.height);
    for (int y = 0; y < size.height; y++) {
        // The points count from the bottom and bitmap rows from the top, so the row is turned over
        // here and turned back when it is read.
        int const row =
            SourceOf(size.height - 1 - y, size.height, shadow.Height(), left_bottom.y, shadow.Height() - right_top.y);
        const uint32_t* const from = shadow.Row(shadow.Height() - 1 - row);
        uint32_t* const to = picture.Row(y);
        for (int x = 0; x < size.width; x++)
            to[x] = from[SourceOf(x, size.width, shadow.Width(), left_bottom.x, shadow.Width() - right_top.x)];
    }
    return picture;
}

uint32_t WithAlpha(uint32_t color, uint32_t alpha)
{
    // Colours are stored multiplied by their opacity: a channel of 200 at alpha 128 becomes 100.
    // Red and blue share one multiplication because the eight free bits between them take up the
    // product of blue.
    uint32_t const red_and_blue = ((color & 0xFF00FF) * alpha >> 8) & 0xFF00FF;
    uint32_t const green = ((color & 0x00FF00) * alpha >> 8) & 0x00FF00;
    return alpha << 24 | red_and_blue | green;
}

}

TKVZFormShadow::TKVZFormShadow(TForm* owner) : Skinned(owner, fkTip)
{
    ControlStyle.Put(csOpaque, false);
    SetSkinDataName("FormShadow");
    owner->AddHook(TControl::Hook(this, &TKVZFormShadow::Watch));
}

void TKVZFormShadow::SetShadowParam(const Look& look)
{
    // A look that is empty or whose pictures differ in size is refused, and the skin decides
    // again.
    own_look_ = !look.color.Empty() && look.color.Size() == look.alpha.Size();
    if (own_look_)
        look_ = look;
    else
        TakeLookOfSkin();
    MakeShadow();
}

void TKVZFormShadow::ChangeSkinData()
{
    if (own_look_)
        return;
    TakeLookOfSkin();
    MakeShadow();
}

// Without a skin it stays as it was.
void TKVZFormShadow::TakeLookOfSkin()
{
    auto* const record = Record<TKVZFormShadowSkinData>();
    if (!record)
        return;
    TRect const place = record->SkinRect;
    TBitmap alpha(place.Width(), place.Height());
    TCanvas(alpha).Copy(0, 0, SkinData()->Picture(*record), place);
    look_ = {SkinData()->Picture(record->FormImageIndex), std::move(alpha), record->LTPoint, record->RBPoint,
        {record->LeftSpacing, record->TopSpacing, record->RightSpacing, record->BottomSpacing}};
}

void TKVZFormShadow::MakeShadow()
{
    const auto& [color, alpha, left_bottom, right_top, spacing] = look_;
    shadow_ = color.Size() == alpha.Size() ? TBitmap(color.Width(), color.Height()) : TBitmap();
    for (int y = 0; y < shadow_.Height(); y++) {
        for (int x = 0; x < shadow_.Width(); x++) {
            uint32_t const opacity = alpha.Row(y)[x] & 0xFF;
            // Solid pixels are judged before Alpha weakens them, so they stay out at any setting.
            // The shift divides by 256, which would turn 200 into 199 at full Alpha, hence the
            // case of its own.
            if (!HideOpaquePixels || opacity < 255)
                shadow_.Row(y)[x] = WithAlpha(color.Row(y)[x], Alpha == 255 ? opacity : opacity * Alpha >> 8);
        }
    }
    Invalidate();
    Follow();
}

bool TKVZFormShadow::Watch(TMessage& message)
{
    if (message.Msg == WM_MOVE || message.Msg == WM_SIZE)
        Follow();
    // The form's window takes its new place among the others first.
    if (message.Msg == WM_SHOWWINDOW || message.Msg == WM_ACTIVATE)
        later_.SetEnabled(true);
    return false;
}

void TKVZFormShadow::Follow()
{
    // Makes the timer fire once for each time it is set.
    later_.SetEnabled(false);
    TForm& form = Target();
    // A form inside another one has no window to lie below. Many desktops draw a shadow in front of all windows, so it
    // leaves when another one comes there.
    bool const shown = Enabled() && !shadow_.Empty() && form.Active() && form.Window() &&
        form.WindowState() == wsNormal && Application().GetHost().AllowsShadows();
    TRect const& spacing = look_.spacing;
    // A form 400 wide at 100, with a spacing of 10, gives a shadow 420 wide at 90.
    TRect const& around = form.WindowBounds();
    SetBounds(around.left - spacing.left, around.top - spacing.top, around.Width() + spacing.left + spacing.right,
        around.Height() + spacing.top + spacing.bottom);
    SetVisible(shown);
    if (shown)
        Window()->StackBelow(*form.Window());
}

void TKVZFormShadow::Paint()
{
    if (shadow_.Empty())
        return;
    TBitmap const picture = Stretched(shadow_, look_.left_bottom, look_.right_top, TSize{Width(), Height()});
    canvas_.Copy(0, 0, picture, picture.Area());
}

}
