/*
 * Chooses the channel that gives a log's distance, or writes a maths script that calculates it.
 * The log's own distance channel comes first, then the integral of the speed, then the sum of the
 * steps between positions. Each stage can be switched off in the settings, and an empty script
 * means that a stage found nothing to work with. A new channel is only returned here, not added to
 * the source's lists.
 */
#include "logdata/files/distance_channel.h"

#include "logdata/files/channels_state.h"
#include "logdata/files/log_data_source.h"
#include "maths/setup_script.h"

namespace qtr {

namespace {

const quor::String longestStep = "1000"; ///< metres between two positions; a longer step counts as 0

/// Returns a script for the channel's value in the units that the calculation needs.
quor::String inputOf(const LogChannel& channel, const quor::String& defaultUnits,
                     const quor::String& wanted) {
    // The first bracket names the units that the channel has or is assumed to have, the second
    // those that are wanted. A speed without units gets [km/h][m/s] if the default is km/h, but a
    // single [m/s] if the default is m/s.
    const quor::units::UnitID own = channel.info()->units();
    const quor::String units = own.isEmpty() ? defaultUnits : own.unit;
    quor::String script = quoteChannelName(channel.name());
    if (!units.empty()) script += "[" + units + "]";
    if (units != wanted) script += "[" + wanted + "]";
    return script;
}

quor::String scriptOfPositions(const ChannelsState& channels, const DistanceSettings& settings) {
    const auto latitude = channels.findFirst(settings.latitudeNames);
    const auto longitude = channels.findFirst(settings.longitudeNames);
    // One coordinate alone gives no steps, so the script stays empty.
    if (!latitude || !longitude) return {};
    const quor::String step = "gps_haversine_delta(" + inputOf(*longitude, settings.positionUnits, "rad") +
                              "," + inputOf(*latitude, settings.positionUnits, "rad") + "," + longestStep +
                              ")";
    const auto validity = channels.findFirst(settings.validityNames);
    if (!validity) return "integrate_sum(" + step + ")";
    // A step that fails the validity test adds 0, so the distance stands still instead of jumping
    // to a bad position.
    return "integrate_sum(if(prev(" + quoteChannelName(validity->name()) + ")," + step + ",0))";
}

/// Returns an empty script if there is nothing to calculate the distance from.
quor::String scriptOfDistance(const ChannelsState& channels, const DistanceSettings& settings) {
    const auto speed = settings.usesSpeed ? channels.findFirst(settings.speedNames) : nullptr;
    // Once a speed channel is found, the positions are not considered any more.
    if (speed) return "integrate(" + inputOf(*speed, settings.speedUnits, "m/s") + ")";
    return settings.usesPosition ? scriptOfPositions(channels, settings) : quor::String();
}

quor::RCPtr<MathChannel> makeCalculatedChannel(LogDataSource& source, const quor::String& script) {
    LogChannelInfo definition;
    definition.name = "Calculated Distance";
    definition.script = script;
    definition.sourceUnits = {"m", "distance"};
    definition.isDistance = true;
    definition.interpolation = Interpolation::Linear;
    return new MathChannel(definition, &source);
}

} // namespace

DistanceChannel prepareDistanceChannel(LogDataSource& source, const DistanceSettings& settings) {
    // Holding this pointer keeps the channels and their indexes alive and unchanged, even if the
    // source gets a new state meanwhile.
    const std::shared_ptr<const ChannelsState> channels = source.channelsState();
    if (settings.usesDistance) {
        const auto found = channels->findFirst(settings.distanceNames);
        // The state also contains a distance that was calculated earlier, and its name may be
        // among the wanted ones. It must not pass for the log's own channel, so in that case the
        // script is built anew. Any other match ends the search: if it is recorded but has no
        // data, the result is null and nothing is calculated.
        if (found && found != channels->calculatedDistance) {
            found->setDefaultUnits({settings.distanceUnits, "distance"});
            found->markAsDistanceChannel();
            // A maths channel is accepted without samples: it may get them only after it has been chosen.
            return {found->hasData() || found->isCalculated() ? found : nullptr};
        }
    }
    const quor::String script = scriptOfDistance(*channels, settings);
    if (script.empty()) return {};
    const quor::RCPtr calculated = makeCalculatedChannel(source, script);
    return {calculated, calculated};
}

} // namespace qtr
