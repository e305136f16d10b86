#pragma once
// Lists of effects. Each item shows its picture, which may play while the pointer is on it.

#include "platform/ui/core/clock.h"
#include "platform/ui/pack/controls/skin_list_view.h"

namespace pictoreel {

using namespace ui;

class TStaticListItem : public TListItem {
public:
    using TListItem::TListItem;

    // In the icon view the rectangle is as large as the pictures are.
    virtual void DrawIcon(TCanvas& canvas, const TRect& rect);

protected:
    // In the image list of the view.
    virtual int PictureIndex() const { return ImageIndex; }
    bool InIconView() const { return ListView()->ViewStyle == vsIcon; }
};

class TStaticListView : public TspSkinCustomListView {
public:
    explicit TStaticListView(TComponent* owner);

    Property<bool> ShowCaption{this, true};
    Property<bool> IconBorder{this, false}; // around pictures that are not selected, in the icon view

protected:
    std::unique_ptr<TListItem> CreateListItem() override { return std::make_unique<TStaticListItem>(this); }
    void CustomDrawItem(TCanvas& canvas, TListItem* item, TItemStates state) override;

private:
    void DrawIconItem(TCanvas& canvas, TStaticListItem& item, TItemStates state);
    void DrawRow(TCanvas& canvas, TStaticListItem& item, TItemStates state);
};

// Its picture depends on a progress.
class TDynamicListItem : public TStaticListItem {
public:
    using TStaticListItem::TStaticListItem;

    void SetStartProgress(double progress) { start_progress_ = progress; }
    void SetDefaultProgress(double progress);

    // The pointer comes, rests, and goes.
    void BeginProgress() { ShowAt(start_progress_); }
    void UpdateProgress();
    void ResetProgress() { ShowAt(default_progress_); }

    void DrawIcon(TCanvas& canvas, const TRect& rect) override;

protected:
    // An empty one when there is none yet; then it is asked for again.
    virtual TBitmap Render(double) { return {}; }
    // Where it begins again, and after which progress.
    struct Loop {
        double from;
        double to;
    };
    virtual Loop Played() const { return {0, 1}; }
    int PictureIndex() const override { return 0; }

private:
    void ShowAt(double progress);

    double progress_ = 0.4;
    double start_progress_ = 0.4;
    double default_progress_ = 0.4;
    TBitmap picture_;
};

class TDynamicListView : public TStaticListView {
public:
    using TStaticListView::TStaticListView;

    void MouseEnter() override;
    void MouseLeave() override;

protected:
    std::unique_ptr<TListItem> CreateListItem() override { return std::make_unique<TDynamicListItem>(this); }

private:
    void Play(TComponent*);
    void SetHotItem(TDynamicListItem* item);

    Ref<TDynamicListItem> hot_item_;
    TTimer playing_{15, {this, &TDynamicListView::Play}};
};

}
