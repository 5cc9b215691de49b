#pragma once

#include <functional>
#include <vector>

#include "features/channels/editor/channel_editor_page_triggered.h"

namespace qwx {
class CheckBox;
}

/// The base of pages for values that the display stores and that events change. Derived classes add the
/// settings.
class ChannelEditorPageCounter : public ChannelEditorPageTriggered {
  protected:
    enum class Holder { Channel, Sensor };
    /// Functions that copy a value from the item to its control, and back.
    struct Setting {
        std::function<void(const SetupItem& item)> show;
        std::function<void(SetupItem& item)> store;
    };

    ChannelEditorPageCounter(wxWindow* parent, const char* helpGroup, const char* stepName, Holder holder);

    // Each of these functions adds a row, which is only enabled while the box `needed` is checked.
    template <class Property>
    void addNumber(const char* key, Property property, qwx::CheckBox* needed = nullptr);
    template <class Property>
    qwx::CheckBox* addCheck(const char* key, Property property, qwx::CheckBox* needed = nullptr);
    /// Adds a reset value, which is only stored while its box is checked.
    void addResetValue(double usual);
    /// Lays out the page. To be called after all settings were added.
    void finish(bool canBeAdjusted);
    /// Says below the heading which input is needed. To be called after `finish`.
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
