/*
 * Two samples try out the toolkit with plain tiles: one shows input to controls, the other
 * windows. Handlers report through the static Stage::Print, so they need no Stage once the
 * function that built it has returned. The second sample's tiles open a modal dialog, a frameless
 * window, a folder chooser or a tray icon, each through a function of its own. The frameless
 * window and the tray icon go away at a second click.
 */
#include "platform/ui/control/application.h"
#include "platform/ui/shell/icons.h"
#include "platform/ui/shell/select_directory.h"
#include "tile.h"

namespace gallery {
namespace {

using namespace ui;

Tile* AddTile(Stage& stage, const TRect& place, const std::string& caption)
{
    auto* const tile = stage.Add<Tile>(place);
    tile->Caption = caption;
    return tile;
}

// A control that takes all that a control can be told.
class Typed : public Tile {
public:
    using Tile::Tile;

    // Appends the whole string, so a letter of several bytes stays in one piece.
    void KeyPress(std::string& letter) override
    {
        Caption = *Caption + letter;
        Stage::Print("KeyPress " + letter);
    }
    void ComposeText(std::string_view text) override { Stage::Print("ComposeText " + std::string(text)); }
    // A strip one pixel wide near the right edge, wherever the text ends: for this sample's
    // control of 380 by 30 it is {374, 4, 375, 26}.
    TRect TextCursor() const override { return {Width() - 6, 4, Width() - 5, Height() - 4}; }
};

Sample const controls("ui.TWinControl",
    [](Stage& stage) {
        stage.Label({10, 10}, "Click, Tab, space bar");
        stage.Log("OnClick", AddTile(stage, {10, 30, 130, 60}, "Ready")->OnClick);
        AddTile(stage, {140, 30, 260, 60}, "Dark")->Dark = true;
        AddTile(stage, {270, 30, 390, 60}, "Disabled")->SetEnabled(false);

        stage.Label({10, 75}, "A hint and a hand");
        Tile* const hint = AddTile(stage, {10, 95, 130, 125}, "Wait here");
        hint->Hint = "It tells more";
        hint->ShowHint = true;
        hint->Cursor = crHandPoint;

        stage.Label({140, 75}, "Drag one onto the other");
        Tile* const source = AddTile(stage, {140, 95, 260, 125}, "From here");
        source->DragMode = dmAutomatic;
        Tile* const target = AddTile(stage, {270, 95, 390, 125}, "To here");
        // The answer goes back through accept: only the tile that source points to may be dropped
        // here.
        target->OnDragOver = [=](TComponent*, TComponent* dragged, int, int, TDragState, bool& accept) {
            accept = dragged == source;
        };
        target->OnDragDrop = [](TComponent*, TComponent*, int, int) { Stage::Print("OnDragDrop"); };

        stage.Label({10, 140}, "Type here");
        stage.Add<Typed>({10, 160, 390, 190});
    },
    {400, 200});

// Waits in ShowModal until the dialog ends and only then deletes it, so the pointer held by the
// tile's handler is valid while the tile can be clicked. Any result but mrOk counts as cancelled.
void OpenDialog()
{
    auto* const dialog = new TForm(&Application(), fkDialog);
    dialog->Caption = "Dialog";
    dialog->BorderStyle = bsDialog;
    dialog->Position = poMainFormCenter;
    dialog->SetBounds(0, 0, 200, 80);
    Stage stage(*dialog, false);
    AddTile(stage, {40, 25, 160, 55}, "OK")->OnClick = [=](TComponent*) { dialog->ModalResult = mrOk; };
    Stage::Print(dialog->ShowModal() == mrOk ? "OK" : "Cancelled");
    delete dialog;
}

// A window without a frame below the tile that was clicked; a click on the tile again closes it.
void OpenBelow(TComponent* tile, TFormKind kind, int opacity)
{
    // The open window is found through its owner and its name. Both are set below, and without
    // either a second click would open another window.
    if (auto* const open = tile->FindComponent("below")) {
        delete open;
        return;
    }
    auto* const control = static_cast<TControl*>(tile);
    auto* const form = new TForm(tile, kind);
    form->Name = "below";
    form->BorderStyle = bsNone;
    form->AlphaBlendValue = opacity;
    // Two pixels below the tile: for one 30 high the point is {0, 32} in its own coordinates.
    TPoint const place = control->ClientToScreen({0, control->Height() + 2});
    form->SetBounds(place.x, place.y, 120, 60);
    // Needs the bounds set first, since the rounded shape is made from the client rectangle.
    form->SetRegion(TRegion::Rounded(form->ClientRect(), 20));
    Stage stage(*form, false);
    stage.Log("OnClick", AddTile(stage, {20, 15, 100, 45}, "In front")->OnClick);
    form->Show();
}

void ChooseFolder()
{
    // Goes in as "/" and is read again only when the call reports a choice.
    std::string folder = "/";
    if (SelectDirectory("Any folder but a drive", folder, sdpExcludeDrive))
        Stage::Print("Selected " + folder);
}

// An empty pointer means that no icon is shown. The caller keeps it between clicks, and a failed
// attempt leaves it empty, so the next click tries again.
void ToggleTrayIcon(std::shared_ptr<TrayIcon>& icon)
{
    if (icon) {
        icon.reset();
        return;
    }
    // The index and the icon list below are both asked for with true, so that they match.
    int const picture = ImageIndex(ShellItem::Computer(), true);
    icon = Application().GetHost().ShowTrayIcon(SystemIcons(true)[picture], "Gallery",
        [](TMouseButton button, TPoint) { Stage::Print(button == mbRight ? "Right click" : "Click"); });
    if (!icon)
        Stage::Print("This desktop shows no such icons");
}

Sample const forms("ui.TForm",
    [](Stage& stage) {
        stage.Label({10, 10}, "Windows of each kind");
        AddTile(stage, {10, 30, 130, 60}, "Dialog")->OnClick = [](TComponent*) { OpenDialog(); };
        AddTile(stage, {140, 30, 260, 60}, "Popup")->OnClick = [](TComponent* tile) { OpenBelow(tile, fkPopup, 255); };
        AddTile(stage, {270, 30, 390, 60}, "Half a tip")->OnClick = [](TComponent* tile) {
            OpenBelow(tile, fkTip, 128);
        };
        AddTile(stage, {10, 95, 130, 125}, "Folder")->OnClick = [](TComponent*) { ChooseFolder(); };
        // The pointer lives in the closure from click to click, which must be mutable to change
        // it. A shared_ptr keeps the closure copyable, as a unique_ptr would not.
        AddTile(stage, {140, 95, 260, 125}, "Tray icon")->OnClick = [icon = std::shared_ptr<TrayIcon>()](
                                                                        TComponent*) mutable { ToggleTrayIcon(icon); };
        stage.Label({10, 140}, "Files may be dropped on this window");
        stage.Form().OnDropFiles = [](const std::vector<std::string>& paths, TPoint) {
            for (const std::string& path : paths)
                Stage::Print("OnDropFiles " + path);
        };
        // Attached before Open shows the form, so the first activation can be printed too.
        stage.Log("OnActivate", stage.Form().OnActivate);
        stage.Log("OnDeactivate", stage.Form().OnDeactivate);
        stage.Log("OnResize", stage.Form().OnResize);
    },
    {400, 170});

}
}
