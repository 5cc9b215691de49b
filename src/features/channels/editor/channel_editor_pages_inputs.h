#pragma once

#include <array>

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"

class ChannelPicker;
class KeptUnitsLabel;

/// A page on which the user picks the first two inputs of a channel.
class ChannelEditorPageInputs : public ChannelEditorPage {
  protected:
    struct Input {
        const char* labelKey;
        const char* pickerKey;
        const char* stepName;
    };
    ChannelEditorPageInputs(wxWindow* parent, const char* helpGroup, const std::array<Input, 2>& inputs);

  private:
    void refresh() override;
    void followSetup() override;
    UnifiedChannel* inputChannel(uint16_t number) const;

    PageControls controls;
    std::vector<ChannelPicker*> pickers;
    std::vector<KeptUnitsLabel*> units; ///< beside the pickers
};

/// Edits a channel with the time that remains to cover a distance at a speed.
class ChannelEditorPageETA final : public ChannelEditorPageInputs {
  public:
    explicit ChannelEditorPageETA(wxWindow* parent)
        : ChannelEditorPageInputs(parent, "ChannelEditorPageETA",
                                  {{{"distanceLabel", "distanceChannel", "Change distance input on %0"},
                                    {"speedLabel", "speedChannel", "Change speed input on %0"}}}) {}
};

/// Edits a channel that takes over a value while a condition is true.
class ChannelEditorPageIf final : public ChannelEditorPageInputs {
  public:
    explicit ChannelEditorPageIf(wxWindow* parent)
        : ChannelEditorPageInputs(
              parent, "ChannelEditorPageIf",
              {{{"valueLabel", "valueChannel", "Change value input on %0"},
                {"conditionLabel", "conditionChannel", "Change condition input on %0"}}}) {}
};
