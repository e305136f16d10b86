#pragma once
// The gallery shows any control by the name of its class. Whoever builds a control adds a file beside this one:
//
//     static Sample const sample("disctorch.TKVZCheckBox", [](Stage& stage) {
//         auto* box = stage.Add<TKVZCheckBox>({10, 10, 120, 30});
//         box->Caption = "Verify disc";
//         stage.Log("OnClick", box->OnClick);
//     });

#include "platform/ui/control/form.h"

#include <functional>
#include <string>

namespace gallery {

// The form that a sample fills. It may show the control several times: in each size and state that matters.
class Stage {
public:
    Stage(ui::TForm& form, bool skinned) : form_(form), skinned_(skinned) { }

    ui::TForm& Form() { return form_; }
    bool Skinned() const { return skinned_; } // the suite's skin is wanted

    template <class Control>
    Control* Add(const ui::TRect& place)
    {
        auto* control = new Control(&form_);
        control->SetParent(&form_);
        control->SetBounds(place);
        return control;
    }

    // Lets what ends at the window's right and lower margin grow with it.
    void GrowWithWindow();

    // A small grey heading.
    void Label(ui::TPoint place, const std::string& text);

    // For controls that go on loading after they are shown: when a picture of them can be taken.
    std::function<bool()> IsReady = [] { return true; };

    // Prints the event's name each time it comes.
    void Log(std::string name, ui::TNotifyEvent& event);
    static void Print(const std::string& line);

private:
    ui::TForm& form_;
    bool const skinned_;
};

class Sample {
public:
    using Maker = std::function<void(Stage&)>;
    Sample(std::string name, Maker make, ui::TSize size = {480, 320});

    static const std::vector<const Sample*>& All(); // by name

    std::string const name;
    Maker const make;
    ui::TSize const size;
};

// Shows a sample in the program's main window.
Stage Open(const Sample& sample, bool skinned);

}
