/*
 * Works out where each cursor stands once its shifts are applied, and reads the requested channels
 * there. For each cursor, `locate` first fixes the time, distances and lap, and then the channels
 * are read at that shifted time. The readers are kept by channel name between calls until `clear`,
 * and one is replaced when its name leads to another channel. A channel that is missing or can't
 * be read still gets an entry, so the values stay in the order of the requested names.
 */
#include "logdata/files/cursor_values.h"

#include "framework/base/exception.h"
#include "framework/base/numbers.h"

namespace qtr {

namespace {

CursorData locate(const LogCursor& cursor, const LogCursors& all, DistanceLookup& distances,
                  const LogDataLapInfo* laps) {
    CursorData data{.cursorId = cursor.id, .cursorTime = cursor.time};
    data.distance = distances.distanceAt(cursor.time);
    // The cursor's own time shift applies in both modes. With a time of 500 and a shift of 20 the
    // result is 520; following a reference at 1000 with 50 from it, the result is 1070.
    data.time =
        (all.followReference ? all.referenceTime + cursor.timeFromReference : cursor.time) + cursor.timeShift;
    // The shift by distance starts from the time that is already shifted. If the car is at 1200 m
    // then, and the shifts are 30 m and 10 m, the samples come from the time at 1240 m. While
    // following a reference, only the 30 m count.
    const double shift = cursor.distanceShift + (all.followReference ? 0 : all.distanceShift);
    // Without a shift, the time stays as it is: while the car stands, many times have the same distance.
    if (shift != 0 && distances.channel())
        data.time = distances.timeAtDistance(distances.distanceAt(data.time) + shift);

    const double distance = distances.distanceAt(data.time);
    data.driven = distance - data.distance;
    if (const LogDataLapInfo::Lap* const lap = laps ? laps->findLap(laps->lapAt(data.time)) : nullptr) {
        data.lapTime = data.time - lap->start;
        data.lapDistance = distance - distances.distanceAt(lap->start);
    }
    return data;
}

quor::String textOf(const quor::TaggedNumber& value, const LogChannelInfo& info, int decimals) {
    if (value.tag == quor::TaggedNumber::None) return {};
    return info.formatter ? info.formatter->format(value)
                          : quor::formatDouble(value.toDouble(), 'f', decimals);
}

} // namespace

std::vector<CursorData> CursorValueReader::read(const LogCursors& cursors,
                                                std::span<const quor::String> channelNames,
                                                const FindChannel& findChannel, DistanceLookup& distances,
                                                const LogDataLapInfo* laps) {
    std::vector<CursorData> result;
    for (const LogCursor& cursor : cursors.cursors) {
        CursorData data = locate(cursor, cursors, distances, laps);
        for (const quor::String& name : channelNames) {
            const quor::RCPtr<LogChannel> channel = findChannel(name);
            // Such a channel is read for the first cursor only. Later cursors copy the value at
            // the same index, which works because each cursor has exactly one value for each name,
            // in the same order.
            const bool isKnown = channel && channel->info()->isSameForAllCursors && !result.empty();
            data.values.push_back(isKnown ? result.front().values[data.values.size()]
                                          : readChannel(name, channel, data.time));
        }
        result.push_back(std::move(data));
    }
    return result;
}

CursorValue CursorValueReader::readChannel(const quor::String& name, const quor::RCPtr<LogChannel>& channel,
                                           LogTime time) {
    CursorValue found{.name = name, .channel = channel};
    if (!channel) return found;
    const LogChannelInfoPtr info = channel->info();
    // Zero decimals in the info means that none were set, and the raw size serves as the number
    // instead: a size of 4 gives 4 decimals.
    found.decimals = info->cursorDecimals != 0 ? info->cursorDecimals : int(info->rootRawSize());
    try {
        // `found` is filled in place, so after an exception it keeps what was set before, at least
        // the name, channel and decimals.
        readSample(found, *info, time);
    } catch (const quor::Exception&) { // the other channels still get their values
    }
    return found;
}

void CursorValueReader::readSample(CursorValue& found, const LogChannelInfo& info, LogTime time) {
    MathChannelReader& reader = readers[found.name];
    // The same name may belong to a new channel since the last call, and the old reader would
    // still deliver the old channel's samples.
    if (reader.channel() != found.channel)
        reader = MathChannelReader(found.channel, MathChannelReader::Leading::Omitted);
    // A constant is read at position 0 whatever the time. If there is no sample, `index` stays
    // empty, which tells the caller so.
    if (!(reader.isConstant() ? reader.seek(0) : reader.seekTime(time))) return;

    const quor::TaggedNumber value = reader.valueAtCursor();
    found.index = reader.position();
    found.time = reader.timeAtCursor();
    found.value = info.unitGain != 1 || info.unitOffset != 0 ? info.applyUnitScale(value) : value;
    found.text = textOf(found.value, info, found.decimals);
}

} // namespace qtr
