/*
 * Converts between a log's marker items and a list of LogMarker values sorted by time. The
 * constructor reads the items, keeps a bookmark of each under its marker's id, and then settles
 * the lap start code before it fills in missing kinds. replace() goes the other way: through the
 * bookmarks it finds the items of markers whose ids it knows and writes over them, deletes items
 * that no marker claims, and appends items for new markers.
 */
#include "logdata/stf/lap_mark.h"

#include <algorithm>
#include <limits>
#include <stdexcept>

#include "framework/base/exception.h"
#include "framework/base/narrow_cast.h"
#include "framework/base/translate.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::DateTime;

namespace qtr::stf {

namespace {

constexpr LogTime markerTimeUnit = 1'000'000; ///< files count milliseconds
// An item without a kind gives -1, which no stored uint8_t can equal.
constexpr int32_t noKind = -1, unknownKind = 255;
constexpr uint8_t firstBeaconCode = 3; ///< lower codes belong to other markers

// Both values count, because the constructor turns a missing kind into 255 for codes above 3, and
// writeMarker() then stores that 255.
bool isOfOldLogger(const LogMarker& marker) {
    return marker.kind == noKind || marker.kind == unknownKind;
}

/// Returns the usual code of a beacon. Old loggers record codes that vary by a few numbers.
uint8_t normalisedCode(uint8_t code) {
    constexpr uint8_t usualCode = 32;
    constexpr uint8_t lowest[] = {40,  47,  54,  62,  69,  76,  84,  92,  99,  106, 114, 121, 128, 136,
                                  143, 150, 158, 165, 172, 180, 187, 195, 202, 210, 217, 224, 231};
    // The result lies in its own range, so normalising a code twice changes nothing more: 5 gives
    // 32, and 32 stays 32.
    if (code >= 5 && code <= 35) return usualCode;
    // Each range has six codes and yields its third: 40 to 45 give 42, 47 to 52 give 49. Codes in
    // a gap, such as 46, are returned as they are.
    for (const uint8_t first : lowest)
        if (code >= first && code <= first + 5) return first + 2;
    return code;
}

DateTime readClock(const SetupItemAdaptor& item) {
    const auto part = [&](uint16_t vid) { return int(item.getInteger(vid)); };
    const int year = part(VID_YEAR);
    const int hour = part(VID_HOURS), minute = part(VID_MINUTES), second = part(VID_SECONDS);
    const int millisecond = part(VID_MILLISECS);
    try {
        // Two-digit years are split at 80: 7 becomes 2007, 95 becomes 1995, and 2012 stays.
        return DateTime::fromCivil(year < 80    ? year + 2000
                                   : year < 100 ? year + 1900
                                                : year,
                                   part(VID_MONTH), part(VID_DAYS), hour, minute, second, millisecond);
    } catch (const std::out_of_range&) { // the log has no date
        // Day 0 marks a clock without a date, and the time of day is kept. 60LL makes the sum 64
        // bits wide before it is scaled to nanoseconds.
        return {0,
                ((hour * 60LL + minute) * 60 + second) * nanosecondsPerSecond + millisecond * markerTimeUnit};
    }
}

void writeClock(SetupItemAdaptor& item, const DateTime& clock) {
    using std::chrono::year_month_day;
    // Day 0 isn't converted to a calendar date; 1 January 2000 takes its place.
    const year_month_day date =
        clock.julianDay == 0
            ? year_month_day(std::chrono::year(2000), std::chrono::month(1), std::chrono::day(1))
            : quor::civilFromJulianDay(clock.julianDay);
    const TimeSpanParts time = TimeSpanParts::fromNanoseconds(clock.timeOfDay);
    item.changeValueT<uint16_t>(VID_YEAR, uint16_t(int(date.year())));
    item.changeValueT<uint8_t>(VID_MONTH, uint8_t(unsigned(date.month())));
    item.changeValueT<uint8_t>(VID_DAYS, uint8_t(unsigned(date.day())));
    item.changeValueT<uint8_t>(VID_HOURS, uint8_t(time.hours));
    item.changeValueT<uint8_t>(VID_MINUTES, uint8_t(time.minutes));
    item.changeValueT<uint8_t>(VID_SECONDS, uint8_t(time.seconds));
    item.changeValueT<uint16_t>(VID_MILLISECS, uint16_t(time.milliseconds()));
}

LogMarker readMarker(const SetupItemAdaptor& item) {
    const auto code = item.getValueOr<uint8_t>(VID_LMCODE, 0);
    LogMarker marker;
    if (const auto kind = item.getValueTP<uint8_t>(VID_MARKER_TYPE_EX))
        marker.kind = *kind;
    else
        marker.kind = noKind;
    marker.time = item.getValueOr<uint32_t>(VID_RUNTIME, 0) * markerTimeUnit;
    // Needs the kind that was set above, since only codes of old loggers are normalised.
    marker.beacon = isOfOldLogger(marker) ? normalisedCode(code) : code;
    // Without a stored flag, markers with codes below 3 start disabled.
    marker.isEnabled = item.getBool(VID_ENABLED, code >= firstBeaconCode);
    marker.isVisible = item.getBool(VID_VISIBLE, true);
    marker.isSplit = item.getBool(VID_LT_LAP, false);
    marker.name = item.getString(VID_NAME);
    marker.comment = item.getString(VID_LONG_VARSTR);
    marker.clock = readClock(item);
    return marker;
}

// Drops fractions of a millisecond, so 1,999,999 ns gives 1. The cast throws if the milliseconds
// don't fit into 32 bits, which replace() uses to check times beforehand.
uint32_t storedTime(const LogMarker& marker) {
    return quor::narrow_cast<uint32_t>(marker.time / markerTimeUnit);
}

void writeMarker(SetupItemAdaptor item, const LogMarker& marker) {
    writeClock(item, marker.clock);
    if (marker.kind == noKind)
        item.deleteValue(VID_MARKER_TYPE_EX);
    else
        item.changeValueT<uint8_t>(VID_MARKER_TYPE_EX, uint8_t(marker.kind));
    item.changeValueT<uint8_t>(VID_LMCODE, marker.beacon);
    item.changeValueT<uint32_t>(VID_RUNTIME, storedTime(marker));
    item.changeValueT<bool>(VID_ENABLED, marker.isEnabled);
    item.changeValueT<bool>(VID_VISIBLE, marker.isVisible);
    item.changeValueT<bool>(VID_LT_LAP, marker.isSplit);
    for (const auto& [vid, text] : {std::pair(VID_NAME, marker.name), {VID_LONG_VARSTR, marker.comment}}) {
        // A missing value stands for an empty text, as it does for noKind above.
        if (text.empty())
            item.deleteValue(vid);
        else
            item.changeString(vid, text);
    }
}

} // namespace

LapMarks::LapMarks(Velmora5::ItemHandle logItem) {
    const SetupItemAdaptor log(logItem);
    for (const SetupItemAdaptor item : log.childRange(TID_LAPMARK)) {
        const LogMarker& marker = content.emplace_back(readMarker(item));
        // The key is the id and not the position, so the sorting below doesn't disturb the
        // bookmarks.
        bookmarks.emplace(marker.id, VM5_createBookmark(item.storeItem()));
    }
    // Must come before the search, which is to find the earliest beacon.
    sortMarkers(content);
    constexpr uint8_t usualCode = 32;
    const auto first = std::ranges::find_if(content, [](const LogMarker& marker) {
        return isOfOldLogger(marker) && marker.beacon >= firstBeaconCode;
    });
    startCode = log.getValueOr<uint8_t>(VID_LAP_START_BEACON, 0);
    // A missing or zero start code is replaced by the first old logger's beacon, such as 42, or by
    // 32 if there is none.
    if (startCode == 0) startCode = first == content.end() ? usualCode : first->beacon;
    for (LogMarker& marker : content)
        if (marker.kind == noKind)
            marker.kind = marker.beacon <= firstBeaconCode ? marker.beacon : unknownKind;
}

void LapMarks::replace(Velmora5::ItemHandle logItem, LogDataMarkerInfo markers, uint8_t lapStartCode) {
    // Throws for a wrong time, before anything is changed.
    for (const LogMarker& marker : markers) storedTime(marker);
    if (markers.size() > std::numeric_limits<uint16_t>::max())
        throw quor::Exception(quor::translate("A log holds no more than 65535 markers."));
    SetupItemAdaptor log(logItem);
    log.changeValueT<uint8_t>(VID_LAP_START_BEACON, lapStartCode);
    startCode = lapStartCode;
    const Velmora5::SessionHandle session = VM5_getItemSession(logItem);
    std::multimap<quor::Uuid, int32_t> former = std::exchange(bookmarks, {});
    std::vector<int32_t> places;
    for (const LogMarker& marker : markers) {
        // Takes one entry per marker, so markers that share an id get different items. What is
        // left in `former` afterwards belongs to removed markers.
        const auto known = former.extract(marker.id);
        places.push_back(known ? known.mapped() : -1);
    }
    for (const auto& [id, bookmark] : former)
        if (const auto item = VM5_getBookmark(session, bookmark)) VM5_deleteItem(item);
    for (size_t index = 0; index < markers.size(); ++index) {
        int32_t& place = places[index];
        SetupItemAdaptor item = place < 0 ? nullptr : VM5_getBookmark(session, place);
        // Also true if the bookmark no longer leads to an item. `place` refers into `places`, so
        // the new bookmark is the one stored below.
        if (!item) {
            item = log.appendItem(TID_LAPMARK);
            place = VM5_createBookmark(item.storeItem());
        }
        writeMarker(item, markers[index]);
        bookmarks.emplace(markers[index].id, place);
    }
    // Only now may the order change, because `places` matches `markers` by index.
    content = std::move(markers);
    sortMarkers(content);
}

} // namespace qtr::stf
