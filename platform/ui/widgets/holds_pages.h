#pragma once

#include "platform/ui/control/win_control.h"

#include <concepts>

namespace ui {

// A control with pages in one place, of which one is seen. They join it by SetParent.
template <class Page, std::derived_from<TCustomControl> Control>
class HoldsPages : public Control {
public:
    using Control::Control;

    const std::vector<Page*>& Pages() const { return pages_; }
    Page* ActivePage() const { return active_; }
    std::vector<Page*> Tabs() const // the pages whose tab is visible
    {
        std::vector<Page*> tabs;
        std::ranges::copy_if(pages_, std::back_inserter(tabs), HasTab);
        return tabs;
    }

protected:
    // A page has come there or gone, or its tab has.
    virtual void PagesChanged(size_t index) = 0;

    // The next one from there on, else the first.
    Page* PageWithTab(size_t index) const
    {
        auto found = std::find_if(pages_.begin() + std::min(index, pages_.size()), pages_.end(), HasTab);
        if (found == pages_.end())
            found = std::ranges::find_if(pages_, HasTab);
        return found == pages_.end() ? nullptr : *found;
    }

    int IndexOf(const Page* page) const
    {
        auto const found = std::ranges::find(pages_, page);
        return found == pages_.end() ? -1 : static_cast<int>(found - pages_.begin());
    }

    void ChildAdded(TControl* child) override
    {
        if (auto* const page = dynamic_cast<Page*>(child)) {
            pages_.push_back(page);
            page->SetVisible(false);
            PagesChanged(0);
        }
    }

    void ChildRemoved(TControl* child) override
    {
        auto const page = std::ranges::find(pages_, child);
        if (page == pages_.end())
            return;
        size_t const index = page - pages_.begin();
        if (active_ == child)
            active_ = nullptr;
        pages_.erase(page);
        PagesChanged(index);
    }

    static bool HasTab(const Page* page) { return page && page->TabVisible; }

    std::vector<Page*> pages_;
    Page* active_ = nullptr;
};

}
