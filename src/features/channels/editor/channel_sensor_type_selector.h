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

/// The kinds of conversion that a display has, of which the user picks one. It changes no channel itself.
class ChannelSensorTypeSelector final : public qwx::Panel {
  public:
    ChannelSensorTypeSelector(wxWindow* parent, ChannelEditorMode mode);

    const quor::Signal<ScalingKind> picked;

    /// No kind is offered before the first one.
    void setSetup(const Setup& setup);
    /// Marks the channel's kind, or none, without a signal.
    void select(const ChannelEditorState& state);
    void SetLabel(const wxString& text) override;

  private:
    struct Option {
        const ConversionChoice* choice;
        qwx::RadioButton* button;
    };

    qwx::LabelDivider* const heading;
    qwx::RadioButton* const none; // hidden: one button of a group is always marked
    std::vector<Option> options;
};
