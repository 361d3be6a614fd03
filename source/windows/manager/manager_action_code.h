#pragma once

#include <cstdint>

namespace halvo {

// What the manager's panes tell its dialog. Those of the rows come with the row's index.
enum class ManagerActionCode : std::int32_t {
  kCutAll = 1,
  kFoldGroup = 2,
  kSelect = 3,
  // These four are also the kinds of a switch paint.
  kActive = 4,
  kLamp = 5,
  kLock = 6,
  kSolo = 7,
  kColour = 8,
  // A press on one of the three cells that are dragged; the dialog gets the steps of the drag.
  kAim = 9,
  kBeginParameterDrag = 10,
  kScreenWidth = 11,  // with the new width
  kBanking = 12,      // with the new angle, in hundredths of a degree
  kEndParameterDrag = 13,
  kResetBanking = 14,
  kBeginHandleDrag = 15,
  kDragHandle = 16,  // with the way since its beginning, in pixels
  kEndHandleDrag = 17,
  kViewThrough = 18,
  kGroupSelected = 20,
  kUngroupSelected = 21,
  kCommitRename = 22,
  kDropRow = 23,  // with the row below it, or -1
  // One gesture over the switches of several rows, with the kind of switch.
  kBeginSwitchPaint = 24,
  kPaintSwitch = 25,  // and with the new value
  kEndSwitchPaint = 26,
};

}  // namespace halvo
