#include "sample.h"

#include <algorithm>
#include <iostream>

namespace gallery {
namespace {

std::vector<const Sample*>& Samples()
{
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
    Samples().insert(std::ranges::upper_bound(Samples(), this->name, {}, &Sample::name), this);
}

const std::vector<const Sample*>& Sample::All()
{
    return Samples();
}

}
