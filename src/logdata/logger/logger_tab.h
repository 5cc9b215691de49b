#pragma once

#include <array>
#include <functional>
#include <optional>

#include "framework/models/settings_properties.h"
#include "logdata/logger/logger_channel_model.h"
#include "logdata/logger/logger_setup.h"
#include "setup/panels/app_panel.h"
#include "setup/panels/setup_watcher.h"
#include "widgets/grid/generic_model_editor.h"

class ChannelPicker;

namespace qwx {
class CheckBox;
class IconLabel;
class Label;
} // namespace qwx

/// The page on which the user chooses what the display logs, how fast and when, and sees how long its memory
/// lasts. It reads the setup only while it is shown.
class LoggerTab final : public AppPanel {
  public:
    explicit LoggerTab(wxWindow* parent);
    ~LoggerTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Shows a warning if the attached display has no logger.
    void setLoggingSupported(bool isSupported);

    bool canSelectAll() override { return model.rowCount() > 0; }
    void selectAll() override;
    bool canSelectNone() override;
    void selectNone() override;
    bool showNode(const quor::RCPtr<SetupNode>& node) override;

  private:
    wxSizer* createTable(wxWindow* parent);
    wxSizer* createTriggerControls(wxWindow* parent);
    wxSizer* createFileButtons(wxWindow* parent);

    /// Null if there is no setup that can be edited.
    Setup* editedSetup() const;
    void refresh();
    void write(const std::function<void()>& edit);

    void onPress(wxMouseEvent& event);
    void onRelease(wxMouseEvent& event);
    void onKeyDown(wxKeyEvent& event);
    void onKeyUp(wxKeyEvent& event);
    void showRateMenuAfterClick(int row);
    bool showRateMenuAt(int row, int column, const std::function<bool()>& isMistake = {});
    /// Shows the rate menu at a position in the table's viewport, and sets the rate that the user chooses. If
    /// `isMistake` returns true for a choice, the menu only closes.
    bool showRateMenu(wxPoint position, const std::function<bool()>& isMistake = {});

    void setSelectedRates(uint8_t code);

    void saveRates();
    void loadRates();
    void mergeRates();
    void clearRates() { model.clearRates(); }
    /// Returns nothing if the user cancels.
    std::optional<quor::String> askForFile(const quor::String& title, bool isToSave);
    std::optional<LoggerSetupFile> openFile(const quor::String& title);

    LoggerSetup logger;
    LoggerChannelModel model;
    qwx::GenericModelEditor editor;
    SetupWatcher watcher;
    quor::SettingsProperties settings;

    qwx::IconLabel* warning = nullptr;
    qwx::CheckBox* logAlways = nullptr;
    qwx::CheckBox* loopLogging = nullptr;
    std::array<ChannelPicker*, 3> triggerPickers{};
    qwx::Label* runTime = nullptr;

    bool isStale = true;
    wxRecursionGuardFlag updating = 0;
    std::optional<int> pressedRow; // the row whose selected rate was pressed
    bool isEnterPending = false;
};
