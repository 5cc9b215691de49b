#pragma once

#include <memory>

#include "setup/channels/channel_scaling.h"
#include "setup/channels/channel_values.h"
#include "widgets/charts/chart_view.h"

/// A function table as a curve. A position is the index of a point; 1.5 is between two points.
class FunctionTableCurve {
  public:
    /// The points must be sorted.
    explicit FunctionTableCurve(FunctionTable table);

    double inputAt(double position) const;
    double positionOf(double input) const;
    double outputAt(double position) const;

  private:
    double rawAt(size_t index) const { return table.points[index].raw.toDouble(); }

    FunctionTable table;
    double low = 0;
    double high = 0;
    double margin = 1;
};

/// Draws how a channel's conversion turns its input into its value.
class ConversionChart final : public qwx::Chart2DView {
  public:
    explicit ConversionChart(wxWindow* parent);

    /// Sets the titles, which are drawn with the next curve.
    void setTitles(const quor::String& input, const quor::String& output);
    void showScaling(const ChannelScaling& scaling, EditorRange inputs);
    void showTable(const FunctionTable& table);

  private:
    void fitStepToWidth();

    const std::shared_ptr<qwx::ChartDataSet> data = std::make_shared<qwx::ChartDataSet>();
    const std::shared_ptr<qwx::ChartLayer2DLine> line = std::make_shared<qwx::ChartLayer2DLine>();
    std::optional<double> leastStep; // set while the step depends on the width
};
