/*
 * Shows a page control with three pages, each holding an edit field with the caption of its page,
 * so that one can see which page is in front.
 */
#include "platform/ui/widgets/page_control.h"
#include "platform/ui/widgets/edit.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace ui;

Sample const page_control("ui.TPageControl",
    [](Stage& stage) {
        auto* const control = stage.Add<TPageControl>({10, 10, 290, 150});
        stage.Log("OnChange", control->OnChange);
        for (const char* caption : {"&Pictures", "&Music", "Disc"}) {
            auto* const page = new TTabSheet(&stage.Form());
            page->Caption = caption;
            // The form owns the page, but only its parent makes it a page of this control.
            page->SetParent(control);
            auto* const edit = new TEdit(page);
            edit->SetParent(page);
            edit->SetBounds(10, 10, 150, 22);
            edit->SetText(caption);
        }
        // The pages have to exist by now; index 1 is the second, "&Music".
        control->SetActivePage(control->Pages()[1]);
    },
    {300, 160});

}
}
