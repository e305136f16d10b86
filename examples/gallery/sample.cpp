/*
 * Keeps the sorted list of samples and opens one of them in a window. A Sample enters the list
 * from its own constructor. Open later makes a form, wraps it in a Stage and lets the sample's
 * maker fill it before it is shown. Stage holds only a reference, so the form must outlive it.
 */
#include "sample.h"

#include "common/skin/suite_skin.h"
#include "platform/ui/control/application.h"

#include <algorithm>
#include <iostream>

namespace gallery {
namespace {

std::vector<const Sample*>& Samples()
{
    // Built at the first call, so samples in other files can register in whatever order their
    // constructors run.
    static std::vector<const Sample*> samples;
    return samples;
}

class Heading : public ui::TControl {
public:
    using TControl::TControl;

private:
    void Paint() override
    {
        canvas_.Font = Font->With(ui::clGrayText);
        canvas_.TextOut(0, 0, *Caption);
    }
};

}

void Stage::GrowWithWindow()
{
    constexpr int kMargin = 12;
    ui::TRect const room = form_.ClientRect().Inset(kMargin, kMargin);
    for (ui::TControl* control : form_.Controls()) {
        ui::TAnchors anchors = control->Anchors;
        // A form 500 wide gives room.right 488, so a control ending at 490 is anchored and one
        // ending at 480 is not.
        anchors.Put(ui::akRight, control->Bounds().right >= room.right);
        anchors.Put(ui::akBottom, control->Bounds().bottom >= room.bottom);
        control->Anchors = anchors;
    }
}

void Stage::Label(ui::TPoint place, const std::string& text)
{
    constexpr int kHeight = 16;
    Add<Heading>({place.x, place.y, form_.Width(), place.y + kHeight})->Caption = text;
}

void Stage::Log(std::string name, ui::TNotifyEvent& event)
{
    // The handler already there is copied and runs after the name is printed. Assigning to the
    // event later would drop both.
    event = [name = std::move(name), before = event](ui::TComponent* sender) {
        Print(name);
        before(sender);
    };
}

void Stage::Print(const std::string& line)
{
    std::cout << line << std::endl;
}

Sample::Sample(std::string name, Maker make, ui::TSize size) : name(std::move(name)), make(std::move(make)), size(size)
{
    // The parameter has been moved from, hence this->name. Equal names keep the order in which
    // they came.
    Samples().insert(std::ranges::upper_bound(Samples(), this->name, {}, &Sample::name), this);
}

const std::vector<const Sample*>& Sample::All()
{
    return Samples();
}

Stage Open(const Sample& sample, bool skinned)
{
    auto* const form = new ui::TForm(&ui::Application());
    form->Caption = sample.name;
    form->Position = ui::poScreenCenter;
    form->SetBounds(0, 0, sample.size.width, sample.size.height);
    if (skinned) {
        form->Color = common::SuiteSkin().SkinColors.cBtnFace;
        form->SelectionColors = common::SuiteSkin().SkinColors.Selection();
    }
    Stage stage(*form, skinned);
    sample.make(stage);
    form->Loaded();
    ui::Application().SetMainForm(form);
    form->Show();
    return stage;
}

}
