#include "skin.h"

#include "skin_parts.h"

namespace gallery {

TKVZSkinContainer* KvzSkin(Stage& stage)
{
    if (!stage.Skinned())
        return nullptr;
    stage.Form().Color = kWindow;
    static auto* const container = [] {
        KvzSkinFile skin;
        for (auto* part : {SkinOfControls, SkinOfFields, SkinOfContainers, SkinOfLists, SkinOfTabs})
            std::ranges::copy(part(), std::back_inserter(skin.records));
        auto* made = new TKVZSkinContainer(nullptr);
        made->Load(skin.Write());
        return made;
    }();
    return container;
}

}
