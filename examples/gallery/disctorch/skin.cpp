/*
 * Colors the window of a skinned stage and returns one skin container, built at the first such
 * call and shared from then on.
 */
#include "skin.h"

#include "common/skin/palette/palette.h"
#include "kvz_skin/skin.h"

namespace gallery {

disctorch::TKVZSkinContainer* KvzSkin(Stage& stage)
{
    if (!stage.Skinned())
        return nullptr;
    stage.Form().Color = skin::kWindow;
    static auto* const container = [] {
        auto* made = new disctorch::TKVZSkinContainer(nullptr);
        made->Load(skin::kvz::DrawSkin());
        return made;
    }();
    return container;
}

}
