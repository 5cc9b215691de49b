#pragma once

#include <functional>
#include <vector>

#include "features/channels/editor/channel_editor_page_triggered.h"

namespace qwx {
class CheckBox;
}

/// The base of the pages of values that the display keeps, and that events change. Heirs list their settings.
/// The first change stores them all.
class ChannelEditorPageCounter : public ChannelEditorPageTriggered {
  protected:
    enum class Holder { Channel, Sensor };
    /// A control and the value that it stands for.
    struct Setting {
        std::function<void(const SetupItem& item)> show;
        std::function<void(SetupItem& item)> store;
    };

    ChannelEditorPageCounter(wxWindow* parent, const char* helpGroup, const char* stepName, Holder holder);

    // Each adds a row. With a check box, the row can only be used while that is ticked.
    template <class Property>
    void addNumber(const char* key, Property property, qwx::CheckBox* needed = nullptr);
    template <class Property>
    qwx::CheckBox* addCheck(const char* key, Property property, qwx::CheckBox* needed = nullptr);
    /// The item has it only while its box is ticked.
    void addResetValue(double usual);
    /// The last step in making the page.
    void finish(bool canBeAdjusted);
    /// Afterwards: below the heading, says what the page's kind counts.
    void tellInput();
    void apply();

    qwx::SizerChain rows = controls.form();
    std::vector<Setting> settings;

  private:
    qwx::DoubleEdit* createNumber(const char* key, double value);
    void showValues() override;
    void enableControls();
    quor::RCPtr<SetupItem> holderItem() const {
        return holder == Holder::Channel ? channelItem() : sensorItem();
    }

    const char* const stepName;
    const Holder holder;
    std::vector<std::pair<wxWindow*, qwx::CheckBox*>> dependants;
};

class ChannelEditorPageCalibrationFactor final : public ChannelEditorPageCounter {
  public:
    explicit ChannelEditorPageCalibrationFactor(wxWindow* parent);
};

class ChannelEditorPageDistanceCountdown final : public ChannelEditorPageCounter {
  public:
    explicit ChannelEditorPageDistanceCountdown(wxWindow* parent);
};

class ChannelEditorPageDistanceTrip final : public ChannelEditorPageCounter {
  public:
    explicit ChannelEditorPageDistanceTrip(wxWindow* parent);
};

class ChannelEditorPageFuel final : public ChannelEditorPageCounter {
  public:
    explicit ChannelEditorPageFuel(wxWindow* parent);
};
