#pragma once

namespace common {

// Of rows that scroll sideways, or of a grid that scrolls down.
enum TKVZOrientation { Horizontal, Vertical };

enum TKIVTLScrollVisible { svHide, svAlways, svAuto }; // when a scroll bar shows

}
