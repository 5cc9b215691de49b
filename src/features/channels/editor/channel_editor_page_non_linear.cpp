/*
 * Edits the table of a non-linear sensor and draws it as a chart. refresh() carries the table from
 * the sensor to the editor, and takeTable() carries it back when the editor reports a change. Both
 * compare the tables first, so a write and the refresh after it don't set each other off again.
 */
#include "features/channels/editor/channel_editor_page_non_linear.h"

#include "features/channels/editor/conversion_chart.h"
#include "features/channels/editor/function_table_editor.h"
#include "setup/channels/channel_limits.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

// Without a sensor the result is an empty table, which then replaces the former one in the editor.
FunctionTable tableOfSensor(const quor::RCPtr<SetupItem>& sensor) {
    FunctionTable table;
    if (sensor) table.load(sensor.get());
    return table;
}

bool convertsAlike(const FunctionTable& left, const FunctionTable& right) {
    const auto isSame = [](const FunctionTable::Point& one, const FunctionTable::Point& other) {
        // The numbers are compared without a tolerance, so even the smallest edit is stored.
        return one.raw == other.raw && one.real == other.real;
    };
    return left.interpolate == right.interpolate && left.isSigned == right.isSigned &&
           left.errorText == right.errorText && left.defaultReal.payload == right.defaultReal.payload &&
           std::ranges::equal(left.points, right.points, isSame);
}

} // namespace

ChannelEditorPageNonLinear::ChannelEditorPageNonLinear(wxWindow* parent)
    : ChannelEditorPage(parent),
      editor(controls.make<FunctionTableEditor>("tableEditor")),
      chart(controls.make<ConversionChart>("chart")) {
    editor->rawKind = [this] { return inputKind(channelItem()); };
    editor->realKind = [this] { return outputKind(channelItem()); };
    editor->changed.connect(this, &ChannelEditorPageNonLinear::takeTable);
    wxSizer* const panes =
        controls.split("splitter/table_chart", controls.paneOf(editor), controls.paneOf(chart),
                       qwx::SplitDirection::SideBySide, controls.widthOfColumns(3, 9));
    controls.setContent(
        qwx::SizerChain::vertical().add(controls.divider("box"), 0, wxEXPAND).add(panes, 1, wxEXPAND));
}

void ChannelEditorPageNonLinear::refresh() {
    const FunctionTable stored = tableOfSensor(sensorItem());
    // An equal table isn't set again, so that an open cell stays open.
    if (loadedSensor != sensorItem() || !convertsAlike(stored, editor->getTable())) editor->setTable(stored);
    loadedSensor = sensorItem();
    showChart();
}

void ChannelEditorPageNonLinear::showChart() {
    editor->showUnits();
    chart->setTitles(inputName(), channelName());
    chart->showTable(editor->getTable());
}

void ChannelEditorPageNonLinear::takeTable() {
    // The chart is drawn first, so it follows the editor even if nothing is stored.
    showChart();
    const auto sensor = sensorItem();
    const FunctionTable table = editor->getTable();
    // If the channel has got another sensor that refresh() hasn't loaded yet, the editor still
    // holds the table of the former one, which mustn't be saved into the new one.
    if (sensor && sensor == loadedSensor && !convertsAlike(table, tableOfSensor(sensor)))
        write("Modified non-linear scale for '%0'", [&] { table.save(sensor.get()); });
}
