/*
 * Shows transitions as pictures composed from two samples. An item turns its progress into the
 * completeness of its transition and has the view compose the picture. The view takes the samples
 * anew whenever the images change, and gives empty pictures until it has them.
 */
#include "transitions_list.h"

#include "common/windows/kivgraphics.h"
#include "platform/com/server.h"

#include <cmath>

namespace pictoreel {
namespace {

// In hundredths of the progress: the transition, then a rest on the second picture, then the first one again.
constexpr double kTransitionTime = 60;
constexpr double kEnd = 80;
constexpr double kStill = 0.21;

}

TVideoComposeListItem::TVideoComposeListItem(TspSkinCustomListView* list_view) : TDynamicListItem(list_view)
{
    SetStartProgress(kStill);
    SetDefaultProgress(kStill);
}

TBitmap TVideoComposeListItem::Render(double progress)
{
    // Whole hundredths: progress 0.25 gives 25 / 60, about 0.42, and 0.75 gives 1.25, past the end
    // of the transition. From 80 on it is 0. The loop starts below zero, so completeness can be
    // negative too.
    double const time = std::floor(progress * 100);
    return static_cast<TVideoComposeListView*>(ListView())->Compose(EffectID, time < kEnd ? time / kTransitionTime : 0);
}

TVideoComposeListView::TVideoComposeListView(TComponent* owner)
    : EffectList(owner)
    , compose_(com::Create<ImageCompose3>())
{
    if (compose_)
        effects_ = compose_->Transitions();
}

void TVideoComposeListView::ImagesChanged()
{
    const TImageList* const images = *LargeImages;
    // The samples are taken together or not at all, which is why Compose asks for the first one
    // alone.
    bool const both = images && images->Count() >= 2;
    sample_a_ = both ? FR3::BitmapToVideoData((*images)[0], true, false) : nullptr;
    sample_b_ = both ? FR3::BitmapToVideoData((*images)[1], true, false) : nullptr;
    EffectList::ImagesChanged();
}

TBitmap TVideoComposeListView::Compose(int effect, double completeness) const
{
    if (!compose_ || !sample_a_)
        return {};
    // Without an effect the first sample is shown unchanged.
    auto const picture =
        effect > 0 ? compose_->Compose(sample_a_.Get(), sample_b_.Get(), completeness, effect) : sample_a_;
    return FR3::VideoDataToBitmap(picture.Get());
}

}
