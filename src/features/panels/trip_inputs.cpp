/*
 * Connects the inputs of the trip computer with the predefined channels that read them.
 * tripInputRows maps an Input to channel names, and find() turns a name into a channel, or into
 * null if the setup is not of the Display kind. source() and lostSource() ask only the first
 * reader of a row, which stands for the others because setSource() gives the same source to the
 * whole row in one step.
 */
#include "features/panels/trip_inputs.h"

#include <array>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"

using quor::String;
using quor::translate;

namespace {

// Rows are picked by casting an Input to an index, so a new input needs a row at the same
// position. A row with fewer than three readers ends in null names, which find() answers with
// null.
struct TripInputRow {
    const char* name;
    const char* stepName;
    std::array<const char*, 3> readers; ///< channels that read the input
    // If true, inputName() and setSource() pass over the row unless hasOdometer() holds.
    bool isOfOdometer;
};

/// The rows, in the order of TripInputs::Input.
constexpr TripInputRow tripInputRows[] = {
    {"Speed Input", "Change speed setup", {"Speed Input"}, true},
    {"Odometer Speed Input", "Change odometer setup", {"Odometer"}, true},
    {"Distance Input", "Change distance trip input", {"TotalTripRaw", "IntTripRaw", "CDTripRaw"}, false},
    {"Fuel Input", "Change fuel trip input", {"FuelTotal", "FuelInterval"}, false},
};

// Pairs of channel name and title. trips() keeps this order and leaves out the channels that are
// not found.
constexpr std::pair<const char*, const char*> tripTitles[] = {
    {"CalibFactor", "Distance Calibration Factor"},
    {"TotalTripRaw", "Total Distance"},
    {"IntTripRaw", "Interval Distance"},
    {"CDTripRaw", "Countdown Distance"},
    {"FuelTotal", "Fuel Total"},
    {"FuelInterval", "Fuel Interval"},
    {"CDTimer", "Countdown Timer"},
};

} // namespace

TripChannelModelTraits::TripChannelModelTraits() {
    columns.emplace_back().textGetter = [](const TripChannel& trip) { return trip.name; };
}

UnifiedChannel* TripInputs::find(const char* name) const {
    const auto channels = setup.findPart<UnifiedChannelModel>();
    if (!name || !channels || setup.getSetupKind() != Setup::Kind::Display) return nullptr;
    // Several channels can share a name, so the first predefined one is taken.
    for (UnifiedChannel* const channel : channels->findAllByName(name))
        if (passesFilter(ChannelFlag::Predefined, channel->flags())) return channel;
    return nullptr;
}

bool TripInputs::hasOdometer() const {
    return setup.getDisplayType().hasOdometer && setup.getSetupKind() == Setup::Kind::Display;
}

String TripInputs::inputName(const quor::RCPtr<SetupItem>& item) const {
    const UnifiedChannel* const channel = unifiedChannelOfItem(item);
    // Has to come before the loop: find() returns null for an absent reader, which would equal a
    // null channel.
    if (!channel) return {};
    for (const TripInputRow& row : tripInputRows)
        if (!row.isOfOdometer || hasOdometer())
            for (const char* const name : row.readers)
                if (find(name) == channel) return translate(row.name);
    return {};
}

SetupChannel* TripInputs::source(Input input) const {
    const UnifiedChannel* const reader = find(tripInputRows[size_t(input)].readers[0]);
    return reader ? reader->source() : nullptr;
}

std::optional<LostChannel> TripInputs::lostSource(Input input) const {
    const UnifiedChannel* const reader = find(tripInputRows[size_t(input)].readers[0]);
    return reader ? findLostChannel(*reader->item(), RID_INPUT) : std::nullopt;
}

void TripInputs::setSource(Input input, Channel* newSource) const {
    const TripInputRow& row = tripInputRows[size_t(input)];
    if (row.isOfOdometer && !hasOdometer()) return;
    // Checked before the step begins, so that this failure leaves the setup unchanged. Missing
    // readers of distance or fuel are passed over below instead.
    if (row.isOfOdometer && !find(row.readers[0]))
        throw quor::InternalException(String("Expected %0 channel to already exist").arg(row.readers[0]));
    runAsStep(setup, translate(row.stepName), [&] {
        for (const char* const name : row.readers)
            if (UnifiedChannel* const reader = find(name)) reader->setSource(RID_INPUT, newSource);
    });
}

std::vector<TripChannel> TripInputs::trips() const {
    std::vector<TripChannel> found;
    for (const auto& [name, title] : tripTitles)
        if (UnifiedChannel* const channel = find(name)) found.push_back({translate(title), channel});
    return found;
}
