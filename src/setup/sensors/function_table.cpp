/*
 * Converts raw numbers to real ones and back along a line through a list of points, and reads or
 * writes such tables as arrays, text, setup items and archives. `lookup` walks through the points
 * in their order and expects the raw numbers to rise or fall steadily. `load` ensures this by
 * sorting and then derives the limits, but after `fromText` or `serialize` the points are in the
 * order of the source, and `sortPoints` and `updateRanges` are up to the caller. A number with the
 * tag None means that nothing is set.
 */
#include "setup/sensors/function_table.h"

#include <algorithm>
#include <limits>

#include "framework/base/narrow_cast.h"
#include "framework/base/numbers.h"
#include "framework/base/shortest_text.h"
#include "framework/base/string_list.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/written_number.h"
#include "framework/serial/archive/archive.h"
#include "framework/serial/archive/tagged_number_xml.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

using quor::TaggedNumber;

namespace {

TaggedNumber loadRaw(const SetupItemAdaptor& point) {
    const auto type = point.getValueTP<uint8_t>(VID_RAW_DATA_TYPE);
    const auto payload = point.getValueTP<uint64_t>(VID_RAW_VALUE_64);
    // The payload has a meaning only together with its type, so both must be present. They go
    // first because the double beside them may be rounded.
    if (type && payload) return {*payload, quor::fromRawDataType(*type).tag};
    if (const auto raw = point.getValueTP<double>(VID_FTI_DOUBLE)) return *raw;
    return point.getValueOr<uint16_t>(VID_FTI_WORD, 0);
}

/// True if a double can hold the number exactly.
bool fitsDouble(const TaggedNumber& number) {
    // The conversion to double and back must give the same bits. The integer 9007199254740993
    // comes back as 9007199254740992 and so doesn't fit.
    return number.byteSize() < 8 || number.isFloating() ||
           TaggedNumber(number.toDouble()).convertedTo(number.tag).payload == number.payload;
}

void saveRaw(SetupItemAdaptor& point, const TaggedNumber& raw) {
    // The double is always written, even if it is rounded. A raw number that fits is read back
    // from it as a double, whatever its tag was.
    point.changeValueT<double>(VID_FTI_DOUBLE, raw.toDouble());
    point.deleteValue(VID_FTI_WORD);
    // `loadRaw` prefers VID_RAW_VALUE_64, so an old value must be deleted.
    if (fitsDouble(raw)) {
        point.deleteValue(VID_RAW_DATA_TYPE);
        point.deleteValue(VID_RAW_VALUE_64);
    } else {
        point.changeValueT<uint8_t>(VID_RAW_DATA_TYPE, quor::toRawDataType(raw.tag));
        point.changeValueT<uint64_t>(VID_RAW_VALUE_64, raw.payload);
    }
}

void widen(TaggedNumber& minimum, TaggedNumber& maximum, const TaggedNumber& number) {
    // The first number replaces None on both sides, so a single number gives a range from itself
    // to itself.
    if (minimum.tag == TaggedNumber::None || number < minimum) minimum = number;
    if (maximum.tag == TaggedNumber::None || number > maximum) maximum = number;
}

// Covers both the set limits and the points: with limits of 0 and 100 and a point at 120, the
// range is 0 to 120. Without limits and points, both results are None.
std::pair<TaggedNumber, TaggedNumber> realRange(const FunctionTable& table) {
    TaggedNumber lowest, highest;
    for (const TaggedNumber& limit : {table.realMinimum, table.realMaximum})
        if (limit.tag != TaggedNumber::None) widen(lowest, highest, limit);
    for (const FunctionTable::Point& point : table.points) widen(lowest, highest, point.real);
    return {lowest, highest};
}

/// Rounds a fraction to 0 or 1, for tables that don't interpolate.
double snapped(double fraction) {
    // Exactly half counts as 0, so the earlier of the two points wins.
    return fraction > 0.5 ? 1 : 0;
}

} // namespace

FunctionTable FunctionTable::fromArrays(std::span<const int32_t> raws, std::span<const float> reals) {
    FunctionTable table;
    // The first two elements are the limits, and the points follow. The raws {0, 1000, 0, 500,
    // 1000} give the limits 0 and 1000 and three points. Surplus elements of the longer array are
    // ignored.
    for (size_t index = 2; index < std::min(raws.size(), reals.size()); ++index)
        table.points.push_back({raws[index], reals[index]});
    // Also ensures that both arrays have the two elements read below.
    if (table.points.empty()) return table;
    table.rawMinimum = raws[0];
    table.rawMaximum = raws[1];
    table.realMinimum = double(reals[0]);
    table.realMaximum = double(reals[1]);
    return table;
}

void FunctionTable::sortPoints() {
    // Points with the same raw number keep their order, which matters for steps: `lookup` gives
    // the first one's real number at the step itself, and starts from the last one beyond it.
    std::ranges::stable_sort(points,
                             [](const Point& left, const Point& right) { return left.raw < right.raw; });
}

void FunctionTable::updateRanges() {
    // Starts from None, so that the ranges can also shrink after points were removed. Without
    // points, they stay None.
    realMinimum = realMaximum = rawMinimum = rawMaximum = TaggedNumber();
    for (const Point& point : points) {
        widen(rawMinimum, rawMaximum, point.raw);
        widen(realMinimum, realMaximum, point.real);
    }
}

TaggedNumber FunctionTable::lowestReal() const {
    return realRange(*this).first;
}

TaggedNumber FunctionTable::highestReal() const {
    return realRange(*this).second;
}

TaggedNumber FunctionTable::lookup(const TaggedNumber& raw) const {
    // The loop below needs two points, so this check is what finds the number in a table with a
    // single point.
    if (!points.empty() && points.front().raw == raw) return points.front().real;
    // Tells in which direction to search. In a falling table such as 10, 5, 0, the number 3 lies
    // below the first point, and the loop skips 5 and stops at 0.
    const bool isBelow = !points.empty() && points.front().raw > raw;
    for (size_t next = 1; next < points.size(); ++next) {
        const Point &from = points[next - 1], &to = points[next];
        if (isBelow ? to.raw > raw : to.raw < raw) continue;
        // With the points (0, 0) and (10, 100), the raw number 4 gives the fraction 0.4 and the
        // real number 40, or 0 without interpolation.
        const double fraction = quor::inverseLerp(raw, from.raw, to.raw);
        return quor::lerp(from.real, to.real, interpolate ? fraction : snapped(fraction));
    }
    // The number lies outside of the points. An error text goes before the default, and its result
    // is None, so that the caller can show the text.
    if (!errorText.empty()) return {};
    if (defaultReal.tag != TaggedNumber::None) return defaultReal;
    if (points.empty()) return 0.0;
    const auto byRaw = [](const Point& left, const Point& right) { return left.raw < right.raw; };
    // The nearest end is searched by raw number, because in a falling table it is not at the
    // expected side.
    return (isBelow ? std::ranges::min_element(points, byRaw) : std::ranges::max_element(points, byRaw))
        ->real;
}

TaggedNumber FunctionTable::reverseLookup(const TaggedNumber& real) const {
    if (points.empty()) return int32_t(0);
    // A single point gives its raw number for any real one, as there is no second point for a
    // slope.
    if (points.size() == 1 || points.front().real == real) return points.front().raw;
    const auto between = [&](const Point& from, const Point& to, double fraction) {
        return quor::lerp(from.raw, to.raw, interpolate ? fraction : snapped(fraction));
    };
    for (size_t next = 1; next < points.size(); ++next) {
        const Point &from = points[next - 1], &to = points[next];
        // A flat piece has no slope, and the fraction would need a division by 0.
        if (from.real == to.real) continue;
        const double fraction = quor::inverseLerp(real, from.real, to.real);
        // The first piece that contains the number wins, so if the curve rises and falls again,
        // the result is from the earlier side.
        if (fraction >= 0 && fraction <= 1) return between(from, to, fraction);
    }
    const double fraction = quor::inverseLerp(real, points.front().real, points.back().real);
    // The number is beyond the pieces, and clamping leads to one of the ends: with (0, 0) and (10,
    // 100), 150 gives the fraction 1.5, then 1, and the raw number 10.
    return between(points.front(), points.back(), std::clamp(fraction, 0.0, 1.0));
}

bool FunctionTable::isIdentity(const SetupItemAdaptor& item) {
    // Works on the item itself, without loading a table. An item without points counts as identity
    // unless interpolation is off, and a point lacking one of the doubles does not.
    return item.getBool(VID_INTERPOLATE, true) &&
           std::ranges::all_of(item.childRange(TID_FT_IOPAIR), [](const SetupItemAdaptor& point) {
               const auto raw = point.getValueTP<double>(VID_FTI_DOUBLE);
               const auto real = point.getValueTP<double>(VID_FTO_DOUBLE);
               return raw && real && *raw == *real;
           });
}

quor::String FunctionTable::toText() const {
    // `fromText` skips this line as a heading, and splits the others at the tab.
    std::string text = "Raw\tReal\n";
    for (const Point& point : points)
        text += quor::shortestText(point.raw.toDouble()) + "\t" + quor::shortestText(point.real.toDouble()) +
                "\n";
    return text;
}

namespace {

/// Splits a line into cells at tabs or semicolons, or else at commas and blanks.
quor::StringList cellsOf(const quor::String& line) {
    for (const char separator : {'\t', ';'})
        if (line.find(separator) != quor::String::npos) return quor::split(line, quor::String(separator));
    // In "0,4 130", only the blank separates the numbers.
    const auto has = [&](const char* text) { return line.find(quor::String(text)) != quor::String::npos; };
    // A comma beside a blank is a separator, as in "1, 2", and so is a comma in a line without
    // blanks, as in "1,2".
    return quor::split(line, has(" ") && !has(", ") && !has(" ,") ? " " : ", ");
}

// One number with a comma is enough to decide for the whole text. Commas are still in the cells
// only if the line was split at another separator.
bool hasDecimalCommas(const std::vector<quor::StringList>& rows) {
    return std::ranges::any_of(rows, [](const quor::StringList& cells) {
        return std::ranges::any_of(
            cells, [](const auto& cell) { return cell.Contains(L",") && quor::writtenNumber(cell); });
    });
}

std::optional<double> numberIn(quor::String cell, bool isCommaDecimal) {
    // Where commas are decimal, a dot could only separate thousands, so the cell is refused rather
    // than misread.
    if (isCommaDecimal && cell.Contains(L".")) return {};
    if (isCommaDecimal) cell.Replace(L",", L".");
    return quor::writtenNumber(cell);
}

bool isHeading(const quor::StringList& cells) {
    return std::ranges::none_of(cells, [](const auto& cell) {
        // A result of 0 means that the cell begins like a number. Blank cells don't, so a row of
        // them counts as a heading.
        return quor::String::fromTrimmed(cell).find_first_of(L"0123456789+-.") == 0;
    });
}

} // namespace

FunctionTable FunctionTable::fromText(const quor::String& text) {
    constexpr int mostHeadings = 4;
    constexpr size_t mostPoints = std::numeric_limits<uint16_t>::max(); // a setup can't hold more
    std::vector<quor::StringList> rows;
    for (const quor::String& line : quor::split(text, "\r\n")) rows.push_back(cellsOf(line));
    // A single line like "1,5" is taken as one number, and not as a point.
    if (rows.size() == 1 && text.find_first_of(L"\t; ") == quor::String::npos) return {};
    // Needs all rows, as the first number with a comma may come late.
    const bool isCommaDecimal = hasDecimalCommas(rows);
    FunctionTable table;
    int headings = 0;
    for (const quor::StringList& cells : rows) {
        // Headings are accepted only before the first point. Later, a row of words makes the whole
        // text invalid.
        if (table.points.empty() && isHeading(cells)) {
            if (++headings > mostHeadings) return {};
            continue;
        }
        const auto raw = cells.size() < 2 ? std::nullopt : numberIn(cells[0], isCommaDecimal);
        const auto real = raw ? numberIn(cells[1], isCommaDecimal) : std::nullopt;
        // One bad row gives an empty table, so the caller never gets part of the points. Cells
        // after the second are ignored.
        if (!real || table.points.size() == mostPoints) return {};
        table.points.push_back({*raw, *real});
    }
    return table;
}

void FunctionTable::load(const SetupItemAdaptor& item) {
    interpolate = item.getBool(VID_INTERPOLATE, true);
    isSigned = item.getBool(VID_SIGNED, false);
    errorText = item.getString(VID_FTO_STRING);
    defaultReal = TaggedNumber();
    // Checks for the value first, as a default of 0 is not the same as none.
    if (item.hasValue(VID_FTO_DOUBLE)) defaultReal = item.getValueOr<double>(VID_FTO_DOUBLE, 0);
    // Keeps the present points and limits, although the settings above have been replaced.
    if (item.itemCount(TID_FT_IOPAIR) == 0) return;
    points.clear();
    for (const SetupItemAdaptor point : item.childRange(TID_FT_IOPAIR))
        points.push_back({loadRaw(point), point.getValueOr<double>(VID_FTO_DOUBLE, 0)});
    sortPoints();
    updateRanges();
}

void FunctionTable::save(SetupItemAdaptor item) const {
    // The limits are not stored, as `load` derives them from the points.
    item.setItemCount(TID_FT_IOPAIR, points.size());
    item.changeValueT<bool>(VID_INTERPOLATE, interpolate);
    item.changeValueT<bool>(VID_SIGNED, isSigned);
    if (errorText.empty())
        item.deleteValue(VID_FTO_STRING);
    else
        item.changeString(VID_FTO_STRING, errorText);
    if (defaultReal.tag == TaggedNumber::None)
        item.deleteValue(VID_FTO_DOUBLE);
    else
        item.changeValueT<double>(VID_FTO_DOUBLE, defaultReal.toDouble());
    for (uint32_t index = 0; index < points.size(); ++index) {
        SetupItemAdaptor point = item.getItem(TID_FT_IOPAIR, index);
        saveRaw(point, points[index].raw);
        point.changeValueT<double>(VID_FTO_DOUBLE, points[index].real.toDouble());
    }
}

void FunctionTable::serialize(quor::Archive& archive) {
    const auto exchange = [&](TaggedNumber& number, const char* value, const char* tag,
                              TaggedNumber::Tag untagged) {
        // The last argument is the type for numbers without a tag: Int64 for raw ones, Double for
        // real ones.
        quor::serializeAttributes(archive, number, value, tag, untagged);
    };
    // Files call the raw limits "real", and the real ones "raw".
    exchange(rawMinimum, "lowreal", "lowreal_t", TaggedNumber::Int64);
    exchange(rawMaximum, "highreal", "highreal_t", TaggedNumber::Int64);
    exchange(realMinimum, "lowraw", "lowraw_t", TaggedNumber::Double);
    exchange(realMaximum, "highraw", "highraw_t", TaggedNumber::Double);
    archive.serializeAttribute("interpolate", interpolate);
    archive.serializeAttribute("signed", isSigned);
    if (archive.isLoading() || !errorText.empty()) archive.serializeAttribute("error_text", errorText);
    // A missing default is not written, and on loading it is looked for first, so that None isn't
    // turned into a number.
    if (archive.isLoading() ? archive.hasAttribute("default") : defaultReal.tag != TaggedNumber::None)
        exchange(defaultReal, "default", "default_t", TaggedNumber::Double);
    if (archive.isLoading()) points.clear();
    quor::ArchiveSection element("map", archive);
    for (size_t index = 0; (archive.isLoading() || index < points.size()) && element.next(); ++index) {
        // The point must exist before its numbers can be read into it.
        if (archive.isLoading()) points.emplace_back();
        exchange(points[index].raw, "raw", "raw_t", TaggedNumber::Int64);
        exchange(points[index].real, "real", "real_t", TaggedNumber::Double);
    }
}
