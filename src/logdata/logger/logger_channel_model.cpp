/*
 * Shows channels and their log rates in two columns, and turns edits of the rows into undo steps
 * on the setup. `read` replaces the rows, carries the selection over to them and notes the
 * channels that the record table leaves out. The edits are const because the rates live in the
 * setup and not in the rows: they reach the setup through the first row that has a channel. The
 * set of left-out channels changes only in `read`, so rate texts can be out of date between an
 * edit and the next `read`.
 */
#include "logdata/logger/logger_channel_model.h"

#include <algorithm>
#include <unordered_map>

#include <wx/dc.h>

#include "framework/base/translate.h"
#include "logdata/logger/logger_setup_file.h"
#include "setup/model/rate_code.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "widgets/graphics/colour_maths.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/grid/model_traits_renderer.h"

using quor::ModelIndex;
using quor::translate;

namespace {

// Leaves an unselected cell to the caller by returning false. A selected cell gets the default
// drawing and, if it is the whole selection, a triangle: the path runs from (4,6) to (8,10) and
// (12,6), so it points down.
bool drawLogRateCell(const LoggerChannel&, const quor::FieldTraitsDrawParams& params) {
    qwx::GridCellRenderInfo& info = params.info;
    if (!info.state.has(qwx::CellState::Selected)) return false;
    params.renderer.drawDefault(info);
    if (info.grid->selection().count() != 1) return true;

    const qwx::Icon marker = qwx::svgIcon("m 4,6 4,4 4,-4 z", qwx::readableColourOn(info.backgroundColour));
    constexpr int gap = 3;
    const wxSize size = marker.bitmapSize(info.grid);
    info.dc->DrawBitmap(marker.getBitmap(info.grid), info.cell.x + info.cell.width - size.x - gap,
                        info.cell.y + (info.cell.height - size.y) / 2, true);
    return true;
}

} // namespace

LoggerChannelModelTraits::LoggerChannelModelTraits() {
    columns.resize(2);

    Column& name = columns[NameColumn];
    name.text = translate("Channel");
    name.columnId = NameColumn;
    name.helpId = "LoggerChannelModel/Channel";
    name.sizeText = "Longish Channel Name";
    name.textGetter = &LoggerChannel::name;
    name.showsIcon = true;
    name.roleGetters[quor::ValueRole::Icon] = [icon = FindThemedPng("log-channel")](const LoggerChannel&) {
        return qwx::toVariant(icon);
    };

    Column& rate = columns[RateColumn];
    rate.text = translate("Log Rate");
    rate.columnId = RateColumn;
    rate.helpId = "LoggerChannelModel/Rate";
    rate.sizeText = "(not logged)";
    // Sorts by the code, so that rates are in order of speed and not of the characters in their
    // texts.
    rate.roleGetters[quor::ValueRole::SortKey] = [](const LoggerChannel& channel) {
        return quor::Variant(int(channel.rate()));
    };
    rate.drawCell = drawLogRateCell;
}

LoggerChannelModel::LoggerChannelModel() {
    // Set here and not in the traits, since the text depends on `unrecorded`, which belongs to the
    // model.
    traits().columns[LoggerChannelModelTraits::RateColumn].textGetter = [this](const LoggerChannel& row) {
        const bool isLeftOut =
            row.rate() != LoggerChannel::notLogged && unrecorded.contains(row.getChannel());
        return isLeftOut ? translate("(not logged)") : rateText(row.rate());
    };
}

quor::ModelSelection LoggerChannelModel::read(Setup* setup, const RecordTable& table,
                                              const quor::ModelSelection& selection) {
    Container present = setup ? LoggerChannel::listAll(*setup) : Container();
    std::unordered_map<const Channel*, int> places;
    for (int row = 0; const LoggerChannel& channel : present) places.emplace(channel.getChannel(), row++);
    // Finds the new place of an old index by its channel: if the channel in row 5 is now in row 3,
    // (5, 1) becomes (3, 1). This reads the old rows, so it must run before `assign`.
    const auto moved = [&](const ModelIndex& old) {
        if (old.row() < 0 || old.row() >= rowCount()) return ModelIndex();
        const auto place = places.find(rowAt(old).getChannel());
        return place == places.end() ? ModelIndex() : ModelIndex(place->second, old.column());
    };

    quor::ModelSelection kept;
    for (const ModelIndex& index : selection) kept.add(moved(index));
    kept.setRange(moved(selection.anchor()), moved(selection.current()));
    unrecorded.clear();
    for (const LoggerChannel& channel : present)
        if (!channel.isRecorded(table)) unrecorded.insert(channel.getChannel());
    assign(std::move(present));
    return kept;
}

// Counts a row that has a rate even if its text says that it isn't logged.
bool LoggerChannelModel::hasLoggedRows() const {
    return std::ranges::any_of(
        rows(), [](const LoggerChannel& row) { return row.rate() != LoggerChannel::notLogged; });
}

void LoggerChannelModel::edit(const quor::String& stepName, const std::function<void(Setup&)>& change) const {
    const auto alive = std::ranges::find_if(rows(), &LoggerChannel::getChannel);
    if (alive == rows().end()) return;
    Setup& setup = alive->getChannel()->getSetup();
    runAsStep(setup, stepName, [&] { change(setup); });
}

void LoggerChannelModel::setRates(std::span<const int> rowNumbers, uint8_t code) const {
    edit(translate("Set channel log rates"), [&](Setup&) {
        for (const int row : rowNumbers) rows().at(row).setRate(code);
    });
}

bool LoggerChannelModel::eraseSelection(const quor::ModelSelection& selection) {
    setRates(selection.rows(), LoggerChannel::notLogged);
    return true;
}

void LoggerChannelModel::clearRates() const {
    edit(translate("Clear log setup"), clearLogRates);
}

void LoggerChannelModel::load(const LoggerSetupFile& file) const {
    edit(translate("Load log setup"), [&](Setup&) {
        // Clearing has to come first, since `apply` touches only the channels that the file names,
        // and clearing afterwards would remove their rates too.
        clearRates();
        file.apply(rows());
    });
}

void LoggerChannelModel::merge(const LoggerSetupFile& file) const {
    edit(translate("Merge log setup"), [&](Setup&) { file.apply(rows()); });
}
