/*
 * Puts a function table editor and a chart of its conversion on one channel page; when told to
 * follow the setup, it goes straight to `showChart`.
 */
#pragma once

#include "features/channels/channel_editor_page.h"
#include "features/channels/page_controls.h"

class ConversionChart;
class FunctionTableEditor;

/// Edits a function table beside its chart.
class ChannelEditorPageNonLinear final : public ChannelEditorPage {
  public:
    explicit ChannelEditorPageNonLinear(wxWindow* parent);

  private:
    void refresh() override;
    void followSetup() override { showChart(); }
    void showChart();
    void takeTable();

    // Declared before `editor` and `chart`, so it is already initialised when they are.
    PageControls controls{this, "ChannelEditorPageNonLinear"};
    FunctionTableEditor* const editor;
    ConversionChart* const chart;
    quor::RCPtr<SetupItem> loadedSensor;
};
