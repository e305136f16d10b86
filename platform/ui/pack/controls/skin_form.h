#pragma once

#include "platform/ui/control/form.h"
#include "platform/ui/pack/controls/form_frame.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace ui {

enum TBorderIcon { biSystemMenu, biMinimize };
using TBorderIcons = Set<TBorderIcon>;

// Gives the form that owns it a frame from the skin, with a caption to move it by and buttons to close and minimise it.
// Without a skin the desktop frames the form.
class TspDynamicSkinForm : public FormFrame<TspSkinCustomControl> {
public:
    explicit TspDynamicSkinForm(TForm* owner);
    ~TspDynamicSkinForm() override;

    Property<TBorderIcons> BorderIcons{this, {biSystemMenu, biMinimize}}; // with the system menu comes the close button

    void ChangeSkinData() override;

protected:
    const TspDataSkinForm* GetSkinData() const override { return Record<TspDataSkinForm>(); }
    int PartAt(TPoint place) const override;
    void PartClicked(int part) override;
    void CreateControlSkinImage(TCanvas& canvas) override;
    void Resize() override;
    void Leave() override;

private:
    enum Part { kClose = kCaption + 1, kMinimize };

    TRect ButtonRect(int part) const;
    void TakeOff();

    std::optional<TColor> own_color_; // of the form, while it is framed
};

}
