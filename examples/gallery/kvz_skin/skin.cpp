#include "skin.h"

#include "parts.h"

namespace skin::kvz {

std::string DrawSkin()
{
    KvzSkinFile skin;
    for (auto* part : {SkinOfControls, SkinOfFields, SkinOfContainers, SkinOfLists, SkinOfTabs})
        std::ranges::copy(part(), std::back_inserter(skin.records));
    return skin.Write();
}

}
