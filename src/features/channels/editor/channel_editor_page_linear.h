#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"
#include "setup/channels/channel_values.h"

class ConversionChart;

namespace qwx {
class Button;
class CheckBox;
} // namespace qwx

/// Edits a linear scaling, and draws it over the input range that the user has entered.
class ChannelEditorPageLinear final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageLinear(wxWindow* parent);

  private:
    void layOut();
    void refresh() override;
    /// Changes the sensor. A channel with the common scalar gets its own scalar first.
    void change(const char* stepName, const std::function<void(SetupItem& sensor)>& edit);
    void followSetup() override { showChart(); }
    void showChart();
    EditorRange typedRange() const;
    void takeRange();
    void calculate();

    PageControls controls{this, "ChannelEditorPageLinear"};
    qwx::Button* const calculateButton;
    qwx::DoubleEdit* const scalar;
    qwx::DoubleEdit* const offset;
    qwx::CheckBox* const isReciprocal;
    qwx::CheckBox* const isSigned;
    ConversionChart* const chart;
    qwx::DoubleEdit* const minimum;
    qwx::DoubleEdit* const maximum;
    EditorRange rangeWithoutInput{0, 5};
};
