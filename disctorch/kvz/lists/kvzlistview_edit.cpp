#include "kvzlistview.h"

namespace disctorch {

using namespace ui;

void TKVZListView::StartEditing(TComponent*)
{
    edit_timer_.SetEnabled(false);
}

void TKVZListView::EditCaption(TKVZListItem*) { }
bool TKVZListView::IsEditing() const { return false; }
void TKVZListView::FinishEditing() { }
void TKVZListView::CancelEditing() { }

}
