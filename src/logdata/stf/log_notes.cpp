/*
 * Keeps a log's notes in an XML tree, where a path leads to a field's element and the attribute
 * "value" holds its text. A table of the usual fields drives buildSkeleton(), which adds and
 * labels their elements. The setters write only to elements that exist, so after reset(), or after
 * fromText() has failed, they have no effect on the usual fields until the skeleton is built
 * again.
 */
#include "logdata/stf/log_notes.h"

#include "framework/base/translate.h"
#include "framework/serial/xml/xml_codec.h"

using quor::Dom;
using quor::DomElement;
using quor::String;

namespace qtr {

namespace {

// Without a quantity the field is plain text, and `unit` isn't looked at.
struct NoteField {
    const char* path;
    const char* label;
    /// The quantity and the unit of a field with a number.
    const char* quantity = nullptr;
    const char* unit = nullptr;
};

// Groups such as "notes/main/weather" have entries of their own, because setLabel() runs only for
// listed paths. The labels are translated there, not here.
constexpr NoteField noteFields[] = {
    {"notes/main/dates", "Dates"},
    {"notes/main/dates/logged", "Logged"},
    {"notes/main/dates/created", "Downloaded"},
    {"notes/main/dates/modified", "Modified"},
    {"notes/main/details", "Details"},
    {"notes/main/details/team", "Team"},
    {"notes/main/details/driver", "Driver"},
    {"notes/main/details/car", "Car"},
    {"notes/main/details/track", "Track"},
    {"notes/main/details/country", "Country"},
    {"notes/main/details/season", "Season"},
    {"notes/main/details/session", "Session"},
    {"notes/main/details/outing", "Outing"},
    {"notes/main/details/tyre_type", "Tyre Type"},
    {"notes/main/details/engine", "Engine"},
    {"notes/main/details/lap", "Lap"},
    {"notes/main/details/type", "Type"},
    {"notes/main/details/other", "Other"},
    {"notes/main/weather", "Weather"},
    {"notes/main/weather/conditions", "Conditions"},
    {"notes/main/weather/air_temp", "Air Temperature", "temperature", "C"},
    {"notes/main/weather/track_temp", "Track Temperature", "temperature", "C"},
    {"notes/main/weather/baro", "Barometric Pressure", "pressure", "kPa"},
    {"notes/main/weather/humidity", "Relative Humidity", "fraction", "%"},
    {"notes/main/weather/wind_speed", "Wind Speed", "speed", "km/h"},
    {"notes/main/weather/wind_direction", "Wind Direction", "angle", "deg"},
    {"notes/main/weather/altitude", "Altitude", "distance", "m"},
    {"notes/main/weather/other", "Other"},
    {"notes/main/logger", "Logger"},
    {"notes/main/logger/type", "Type"},
    {"notes/main/logger/name", "Name"},
    {"notes/main/logger/serial", "Serial"},
    {"notes/main/logger/version", "Version"},
    {"notes/main/logger/life_timer", "Life Timer"},
    {"notes/main/logger/odometer_km", "Odometer [km]"},
    {"notes/main/logger/boot_version", "Boot Version"},
    {"notes/main/log", "Log"},
    {"notes/main/log/run_time", "Run Time"},
    {"notes/main/log/total_samples", "Total Samples"},
    {"notes/main/application", "Application"},
    {"notes/main/application/name", "Name"},
    {"notes/main/application/version", "Version"},
    {"notes/main/user", "User"},
};

/// The names of the types of loggers. The index is the TID of the log's item.
constexpr const char* loggerTypeNames[] = {
    "",
    "XQ50 logger",
    "XQ97 logger",
    "XQ99 logger",
    "XQ36 display",
    "JW99 display",
    "EMS",
    "XQ94 logger",
    "Halvorn",
    "External",
    "XQ39 logger",
    "XQ39 display",
    "XQ99-L2",
    "XQ38 display",
    "XQ98 logger",
    "XQ99-L1",
    "XQ99S",
    "XQ36 QUCE",
    "JWL",
    "OMEX",
    "JW23 display",
    "XQ60",
    "XQ99P",
    "FZ10",
    "XQ37 display",
    "XQ1",
    "FZ10",
    "",
    "XQ2",
    "HN90",
    "XQ3",
    "TRIXQ3",
    "ECU logger",
    "QLD logger",
};

void setLabel(DomElement& element, const NoteField& field) {
    // Written on each call, so notes from a file that was saved in another language get labels in
    // the user's language.
    element.setAttribute("name", quor::translate(field.label).toUtf8());
    // A quantity that came with the file is kept together with its unit. Otherwise a number stored
    // in another unit would be taken for one in the table's unit.
    if (!field.quantity || element.attribute("quantity")) return;
    element.setAttribute("quantity", field.quantity);
    element.setAttribute("unit", field.unit);
}

} // namespace

void LogNotes::buildSkeleton() {
    for (const NoteField& field : noteFields) setLabel(*Dom::ensurePath(document->root(), field.path), field);
    // Can be dereferenced, since the loop has just ensured this path; the table must keep its
    // entry.
    DomElement& conditions = *Dom::findPath(document->root(), "notes/main/weather/conditions");
    if (!conditions.attribute("enum")) conditions.setAttribute("enum", "WeatherConditions");
}

// A field without the attribute gives an empty text too, so the result doesn't tell whether the
// field exists.
String LogNotes::value(std::string_view path) const {
    const DomElement* const element = Dom::findPath(document->root(), path);
    return element ? String(std::string(element->attribute("value").value_or(""))) : String();
}

bool LogNotes::setValue(std::string_view path, const String& text) {
    DomElement* const element = Dom::findPath(document->root(), path);
    if (element) element->setAttribute("value", text.toUtf8());
    return element != nullptr;
}

String LogNotes::toText() const {
    return quor::XmlCodec().writeString(*document);
}

bool LogNotes::fromText(const String& text) {
    // Parsing works on the notes' own tree, so the fields from before the call are lost even if
    // the text is rejected.
    if (document->parse(text.toUtf8()) && Dom::findPath(document->root(), "notes/main")) {
        // Adds usual fields that the file lacks, so that the setters can reach them.
        buildSkeleton();
        return true;
    }
    reset();
    return false;
}

// Tries the formats in a fixed order, and the first that fits wins. The numbers 3, 4 and 2012 are
// thus read as 3 April; month first is tried only if day first fails, as with 4, 25 and 2012.
quor::DateTime LogNotes::readDate(std::string_view path) const {
    const String text = value(path);
    std::optional<quor::DateTime> date = quor::parseDayMonthYear(text);
    if (!date) date = quor::parseMonthDayYear(text);
    if (!date) date = quor::tryParseIsoTimestamp(text);
    return date.value_or(quor::DateTime());
}

void LogNotes::setRunTime(LogTime duration) {
    setValue("notes/main/log/run_time", formatDuration(duration));
}

void LogNotes::setTotalSamples(uint64_t count) {
    setValue("notes/main/log/total_samples", std::to_string(count));
}

void LogNotes::setLoggerType(uint16_t type) {
    // A type beyond the table clears the field, so no name of an earlier type remains.
    setLoggerTypeText(type < std::size(loggerTypeNames) ? loggerTypeNames[type] : "");
}

} // namespace qtr
