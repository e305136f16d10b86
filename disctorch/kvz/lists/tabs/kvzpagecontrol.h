#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/widgets/page_control.h"

namespace disctorch {

// The library's page control with tabs of its own look. The tab under the pointer stands out.
class TKVZPageControl : public Skinned<TPageControl> {
public:
    using Skinned::Skinned;

    Property<TKVZBorderStyle> BorderStyle{this, sRect3D};
    Property<TColor> BorderColor{this, clBtnShadow};

protected:
    void DrawPages(const TRect& rect) override;
    void DrawTab(int tab, TRect rect, bool active) override;
    std::string ElementName() const override { return "TKVZPageControl"; }
    bool Accepts(const TKVZSkinElement& element) const override;
    void SkinChanged() override;

private:
    void PaintSkinTab(int tab);
    void PaintPlainTab(int tab, TRect rect, bool active);
    void PaintContent(int tab, const TRect& rect);
};

}
