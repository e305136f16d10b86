#pragma once
// What a timeline tells and asks its owner.

#include "kinds.h"

namespace pictoreel {

// The sender is the timeline throughout, places count from its corner and times are the ruler's. Arguments by reference
// may be corrected; a cleared `accept` refuses.
namespace timeline_events {

using Sender = TComponent*;
using EnvelopePoint = Closure<void(Sender, TKIVLine3*, TKIVSelection3*, TKIVEnvelope3*, int index)>;
using SelectionChangeing = Closure<void(Sender, TKIVTLSelChanging, TKIVLine3*, TKIVSelection3*, double& start,
    double& end, double& fade_in, double& fade_out)>;
using SelectionChange = Closure<void(
    Sender, TKIVTLSelChanging, TKIVLine3*, TKIVSelection3*, double start, double end, double fade_in, double fade_out)>;
using StartSelDrag = Closure<void(Sender, TKIVLine3*, TKIVSelection3*, bool& accept)>;
using MoveSelDrag =
    Closure<void(Sender, TKIVSelection3*, TKIVLine3* new_line, double& start, double& end, bool& accept)>;
using EndSelDrag = Closure<void(Sender, TKIVLine3*, TKIVSelection3*, TKIVLine3* old_line)>;
using StartLineDrag = Closure<void(Sender, TKIVLine3*, bool& accept)>;
using MoveLineDrag = Closure<void(
    Sender, TKIVLine3*, TKIVLineGroup3*, int new_index, int index_in_group, int global_index, bool& accept)>;
using EndLineDrag = Closure<void(Sender, TKIVLine3*, TKIVLineGroup3* old_group, int old_index_in_group)>;
using StartGroupDrag = Closure<void(Sender, TKIVLineGroup3*, bool& accept)>;
using MoveGroupDrag = Closure<void(Sender, TKIVLineGroup3*, int new_index, int new_global_index, bool& accept)>;
using EndGroupDrag = Closure<void(Sender, TKIVLineGroup3*, int old_index, int old_global_index)>;
using LineResizeing = Closure<void(Sender, TKIVBaseLine3*, int& height)>;
using LineResize = Closure<void(Sender, TKIVBaseLine3*, int height)>;
using GroupExpanding = Closure<void(Sender, TKIVLineGroup3*, bool expand, bool& accept)>;
using GroupExpand = Closure<void(Sender, TKIVLineGroup3*, bool expand)>;
using Mouse = Closure<void(Sender, TMouseButton, TShiftState, int x, int y, TKIVDrawItem3*)>;
using MouseMove = Closure<void(Sender, TShiftState, int x, int y, TKIVDrawItem3*)>;
using DblClick = Closure<void(Sender, TKIVDrawItem3*, int on_header)>;
using Item = Closure<void(Sender, TKIVDrawItem3*)>;
using HeadChange = Closure<void(Sender, int width)>;
using BeginDraw = Closure<void(Sender, TKIVDrawItem3*, TCanvas&, const TRect&, bool& accept)>;
using EndDraw = Closure<void(Sender, TKIVDrawItem3*, TCanvas&, const TRect&)>;
using RectDraw = Closure<void(Sender, TCanvas&, const TRect&, bool& default_draw)>;
using TryChangeCursor = Closure<void(Sender, TComponent* item, TKIVTLTryChangeCursor, bool& accept)>;
using Button = Closure<void(Sender, int index)>;

}

}
