/*
 * Draws a tile from its current state and repaints it when the pointer or the focus comes or goes.
 * The event methods store nothing themselves: they let the base class do its part and call
 * Invalidate, and Paint asks for the state anew.
 */
#include "tile.h"

namespace gallery {

using namespace ui;

Tile::Tile(TComponent* owner) : TWinControl(owner)
{
    TabStop = true;
}

void Tile::Paint()
{
    // The first that applies wins: disabled, then Dark, then the pointer. A dark tile thus looks
    // the same under the pointer; the focus shows in the border alone.
    TColor const inside = !Enabled() ? Hex(0xF3F4F6) : Dark ? Hex(0x2563EB) : MouseInside() ? Hex(0xE9ECF1) : clWhite;
    canvas_.RoundRect(ClientRect(), 5, Focused() ? Hex(0x2563EB) : Hex(0xC9CED6), inside);
    canvas_.Font = Font->With(!Enabled() ? Hex(0xA3AAB5) : Dark ? clWhite : Hex(0x24292F));
    canvas_.TextRect(
        ClientRect().Inset(4), *Caption, {.horizontal = taCenter, .vertical = taVerticalCenter, .wrap = true});
}

void Tile::MouseEnter()
{
    TWinControl::MouseEnter();
    Invalidate();
}

void Tile::MouseLeave()
{
    TWinControl::MouseLeave();
    Invalidate();
}

void Tile::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    SetFocus();
    TWinControl::MouseDown(button, shift, x, y);
}

void Tile::KeyDown(TKey& key, TShiftState shift)
{
    // The base class goes first and gets the key by reference: if it clears the key, the space bar
    // does not click.
    TWinControl::KeyDown(key, shift);
    if (key == VK_SPACE)
        Click();
}

void Tile::DoEnter()
{
    TWinControl::DoEnter();
    Invalidate();
}

void Tile::DoExit()
{
    TWinControl::DoExit();
    Invalidate();
}

}
