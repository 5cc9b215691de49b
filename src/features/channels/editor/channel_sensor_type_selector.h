#pragma once

#include <vector>

#include "features/channels/editor/channel_conversion.h"
#include "widgets/windows/panel.h"

class Setup;
struct ChannelEditorState;

namespace qwx {
class LabelDivider;
class RadioButton;
} // namespace qwx

/// Lets the user pick one of the kinds of conversion that a display has. Doesn't change the channel itself.
class ChannelSensorTypeSelector final : public qwx::Panel {
  public:
    ChannelSensorTypeSelector(wxWindow* parent, ChannelEditorMode mode);

    const quor::Signal<ScalingKind> picked;

    /// Shows the kinds for the setup's display. Before the first call, none is shown.
    void setSetup(const Setup& setup);
    /// Selects the channel's kind, or none, without emitting a signal.
    void select(const ChannelEditorState& state);
    void SetLabel(const wxString& text) override;

  private:
    struct Option {
        const ConversionChoice* choice;
        qwx::RadioButton* button;
    };

    qwx::LabelDivider* const heading;
    qwx::RadioButton* const none; // hidden; selected if there is no kind
    std::vector<Option> options;
};
