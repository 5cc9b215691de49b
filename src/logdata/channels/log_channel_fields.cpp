/*
 * Stores, loads and compares a channel's settings, and keeps its units, formatter and layout
 * consistent. The same serialize() functions serve both directions and also feed settingsDigest().
 * A setting added to them therefore changes the digest, and with it the match between a channel
 * and its cached data.
 */
#include "logdata/channels/log_channel_fields.h"

#include "framework/serial/archive/tagged_number_xml.h"
#include "framework/serial/xml/archive_xml_doc.h"
#include "logdata/channels/channel_cache_names.h"
#include "logdata/channels/v1_formatter.h"

template <>
const quor::EnumTraits<qtr::FilterKind>& quor::EnumTraits<qtr::FilterKind>::instance() {
    using enum qtr::FilterKind;
    static const EnumTraits traits(None, {{None, "None"},
                                          {Average, "Average"},
                                          {Lowpass, "Lowpass"},
                                          {Highpass, "Highpass"},
                                          {Bandpass, "Bandpass"},
                                          {Bandstop, "Bandstop"},
                                          {Gaussian, "Guassian"}}); // files have this spelling
    return traits;
}

template <>
const quor::EnumTraits<qtr::DeclickKind>& quor::EnumTraits<qtr::DeclickKind>::instance() {
    using enum qtr::DeclickKind;
    static const EnumTraits traits(None, {{None, "None"}, {Declick, "Declick"}});
    return traits;
}

namespace qtr {

namespace {

// Writes the value under `name` and its type under a second name, such as "offset" and "offset_t".
// When loading, a missing attribute leaves the number as it was.
void serializeTyped(quor::Archive& archive, const std::string& name, quor::TaggedNumber& number) {
    if (!archive.isLoading() || archive.hasAttribute(name))
        quor::serializeAttributes(archive, number, name, name + "_t", quor::TaggedNumber::Double);
}

bool isSameTyped(const quor::TaggedNumber& left, const quor::TaggedNumber& right) {
    // The tag is compared too, so an integer 2 and a double 2.0 differ even if their values count
    // as equal.
    return left.tag == right.tag && left == right;
}

} // namespace

void Adjustment::serialize(quor::Archive& archive) {
    archive.serializeAttribute("base", base);
    archive.serializeAttribute("filter", filter);
    archive.serializeAttribute("declick", declick);
    serializeTyped(archive, "offset", offset);
    archive.serializeAttribute("filter_hz1", filterHz1);
    archive.serializeAttribute("filter_hz2", filterHz2);
    archive.serializeAttribute("filter_taps", filterTaps);
    serializeTyped(archive, "declick_thold", declickThreshold);
    archive.serializeAttribute("declick_max_width", declickMaxWidth);
}

bool Adjustment::operator==(const Adjustment& other) const {
    return base == other.base && filter == other.filter && declick == other.declick &&
           isSameTyped(offset, other.offset) && filterHz1 == other.filterHz1 &&
           filterHz2 == other.filterHz2 && filterTaps == other.filterTaps &&
           isSameTyped(declickThreshold, other.declickThreshold) && declickMaxWidth == other.declickMaxWidth;
}

void LogChannelFields::serialize(quor::Archive& archive) {
    archive.serializeAttribute("enabled", isEnabled);
    archive.serializeAttribute("auto_range", autoRange);
    archive.serializeAttribute("minimum", minimum);
    archive.serializeAttribute("maximum", maximum);
    // A file with minimum 10 and maximum 2 is loaded as 2 to 10, so later code can rely on the
    // order.
    if (maximum < minimum) std::swap(minimum, maximum);
    archive.serializeAttribute("resample", isResampled);
    archive.serializeAttribute("resample_ms", resampleMs);
    archive.serializeAttribute("cache_time", cacheTime);
    archive.serializeElement("script", script);
    archive.serializeAttribute("canspec", canspec);
    archive.serializeElement("comment", comment);
    archive.serializeAttribute("is_adjustment", isAdjustment);
    // The flag has to be serialized before this line, because it decides whether the element is
    // expected when loading.
    if (isAdjustment) archive.serializeElement("adjustment", adjustment);
}

quor::String LogChannelFields::settingsDigest() const {
    quor::ArchiveXmlDoc archive(quor::ArchiveMode::Store);
    // serialize() can change its object, for instance by swapping the range, so it works on a
    // copy. `cacheTime` is among the settings, so a new time gives a new digest.
    LogChannelFields settings = *this;
    archive.serializeElement("channel", settings);
    // The name is included, since channels with similar names may share a cache file.
    return digestOfText(archive.toString() + name);
}

// Returns false if the units are the same and there are no display units to remove. With source
// m/s and display km/h, setting m/s again still removes km/h and returns true.
bool LogChannelFields::setSourceUnits(const quor::units::UnitID& id) {
    if (displayUnits.isEmpty() && sourceUnits == id) return false;
    // Removes the unit but keeps its qualifier.
    displayUnits = {.qualifier = displayUnits.qualifier};
    // An explicit "unitless:" is stored as empty units with the previous qualifier, so that
    // isEmpty() needs no special case for it.
    sourceUnits = id.toText() == "unitless:" ? quor::units::UnitID{.qualifier = sourceUnits.qualifier} : id;
    return true;
}

bool LogChannelFields::setDisplayUnits(const quor::units::UnitID& id) {
    // exchange() returns the old units, so old and new are compared after the new ones are stored.
    return std::exchange(displayUnits, id) != id;
}

void LogChannelFields::updateFormatter() {
    // Without a format the formatter is null, so users of it must test for that. Call this again
    // whenever `format` changes, since nothing else here renews the formatter.
    formatter = format.empty() ? nullptr : new V1Formatter(format);
}

void LogChannelFields::setDoubleLayout() {
    // Type and size describe the same sample and must change together.
    layout.rawType = quor::TaggedNumber::Double;
    layout.rawSize = sizeof(double);
}

} // namespace qtr
