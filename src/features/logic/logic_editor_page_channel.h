#pragma once

#include <array>
#include <vector>

#include "features/logic/logic_channel_info.h"
#include "features/logic/logic_editor_page.h"

class ChannelPicker;
class LEDSetup;

namespace qwx {
class CheckBox;
class SpinBoxDouble;
} // namespace qwx

/// Edits a logic channel: its conditions, its delays and, if the display supports them, its latch and the
/// alarm LEDs that it lights. A predefined channel can't be edited.
class LogicEditorPageChannel final : public LogicEditorPage {
  public:
    explicit LogicEditorPageChannel(wxWindow* parent);

    void setChannel(Channel* newChannel) override;

    qwx::DoubleEdit* const preDelay;
    qwx::DoubleEdit* const retriggerTime;
    qwx::CheckBox* const latch;
    qwx::SpinBoxDouble* const latchTimeout;
    ChannelPicker* const latchReset;
    /// The check boxes of the left and the right LED.
    const std::array<qwx::CheckBox*, 2> alarmLeds;

  private:
    using Windows = std::vector<wxWindow*>;

    void layOut();
    void bindControls();
    void refresh() override;
    void followSetup() override;
    void showWhatTheDisplayHas();
    /// Returns the channel's settings. They are empty if the channel isn't a logic channel any more.
    LogicChannelInfo info() const;
    /// Returns null if the display has no alarm LEDs.
    LEDSetup* ledSetup() const;

    wxWindow* latchTimeoutLabel = nullptr;
    Windows delayControls;
    Windows latchControls;
    Windows ledControls;
};
