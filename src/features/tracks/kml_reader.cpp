/*
 * Reads a track's outline and timing lines from a KML file, or from the first .kml entry of a KMZ
 * archive. readKmlTrack() feeds the text to an XmlTokenizer, and KmlReader keeps a stack of open
 * elements and acts when one ends: names and paths go into the innermost placemark, and a finished
 * placemark becomes the outline or a line. Widths and headings are calculated last, because the
 * plane they are measured on starts at the outline, which may come after the lines in the file.
 */
#include "features/tracks/kml_reader.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "features/tracks/track_database_file.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/xml_entities.h"
#include "framework/serial/xml/xml_tokenizer.h"
#include "framework/services/files.h"
#include "framework/services/zip_reader.h"

using quor::String;
using quor::translate;

namespace {

// 64 MiB, or 67108864 bytes, compared with the size stated in the archive before the entry is
// unpacked.
constexpr uint64_t mostUnpackedBytes = 64 << 20;
constexpr double highestAltitude = 1e6; // metres

double readAngle(std::string_view text, const char* complaint) {
    const std::optional<double> degrees = quor::toDouble(text);
    if (!degrees || !std::isfinite(*degrees)) throw quor::Exception(translate(complaint).arg(String(text)));
    return *degrees * radiansPerDegree;
}

// Takes longitude, latitude and an optional altitude, separated by commas. "7.2,50.4" gives a
// latitude of 50.4° and an altitude of 0. A bad angle throws, but an unreadable altitude counts as
// 0.
GeoPoint readPoint(std::string_view text) {
    std::string_view rest = text;
    const std::string_view longitude = quor::nextToken(rest, ',');
    const std::string_view latitude = quor::nextToken(rest, ',');
    if (longitude.empty() || latitude.empty() || text.find(';') != text.npos)
        throw quor::Exception(translate("Invalid coordinate: %1").arg(String(text)));
    GeoPoint point;
    point.latitude = readAngle(latitude, "Invalid latitude: %1");
    point.longitude = readAngle(longitude, "Invalid longitude: %1");
    if (std::abs(point.latitude) > std::numbers::pi / 2)
        throw quor::Exception(
            translate("The latitude %0 is beyond 90°. In KML files, the longitude comes first.")
                .arg(String(latitude)));
    const double altitude = quor::toDouble(quor::nextToken(rest, ',')).value_or(0);
    // NaN fails this comparison as well, so the altitude then keeps its default of 0.
    if (std::abs(altitude) < highestAltitude) point.altitude = altitude;
    return point;
}

/// Reads the points of a path, which may be separated by any white space.
std::vector<GeoPoint> readPoints(std::string_view text) {
    constexpr std::string_view space = " \t\n\v\f\r";
    text = text.substr(0, text.find('\0'));
    std::vector<GeoPoint> points;
    // After the last point end is text.size(), where the next search finds nothing and the loop
    // stops. Blank text gives an empty list.
    for (size_t end = 0, begin; (begin = text.find_first_not_of(space, end)) != text.npos;) {
        end = std::min(text.find_first_of(space, begin), text.size());
        points.push_back(readPoint(text.substr(begin, end - begin)));
    }
    return points;
}

// The first three names have to match exactly, capitals included. For a split only the beginning
// counts, in any case, so "SPLIT 2" is one.
std::optional<TrackLine::Kind> lineKind(std::string_view name) {
    if (name == "Start/Finish") return TrackLine::Kind::StartFinish;
    if (name == "Start") return TrackLine::Kind::Start;
    if (name == "Finish") return TrackLine::Kind::Finish;
    if (quor::lower(name).starts_with("split")) return TrackLine::Kind::Split;
    return {};
}

class KmlReader : public quor::XmlHandler {
  public:
    explicit KmlReader(TrackDefinition& track) : track(track) {}

    void startElement(std::string_view name) {
        elements.push_back({quor::lower(name), {}});
        if (elements.back().name == "placemark") placemarks.emplace_back();
    }
    // Entities are decoded here and not in cdata(), which takes its text literally. Both append,
    // so text that arrives in pieces is joined.
    void text(std::string_view written) {
        if (elements.empty()) return;
        if (written.find('&') == written.npos) return cdata(written);
        elements.back().text += quor::unescapeEntities(String(written)).toUtf8();
    }
    void cdata(std::string_view written) {
        if (!elements.empty()) elements.back().text += written;
    }
    // The element is popped first, so that elements.back() is its parent. An empty name is
    // accepted for whichever element is open, while a closing tag with nothing open throws. The
    // children of a placemark have ended before it, so its name and points are complete here.
    void endElement(std::string_view name) {
        if (elements.empty()) throw quor::Exception(translate("Unexpected end of %1.").arg(String(name)));
        const Element ended = std::move(elements.back());
        elements.pop_back();
        if (!name.empty() && quor::lower(name) != ended.name)
            throw quor::Exception(translate("Mismatched closing tag %1.").arg(String(name)));
        if (!ended.text.empty() && !elements.empty()) take(ended, elements.back().name);
        if (ended.name != "placemark") return;
        // A placemark without a path, such as a single pin, has no points and is ignored.
        if (!placemarks.back().points.empty()) take(std::move(placemarks.back()));
        placemarks.pop_back();
    }

  private:
    struct Element {
        std::string name; // in lower case
        std::string text;
    };
    struct Placemark {
        std::string name;
        std::string description;
        std::vector<GeoPoint> points;
    };

    // Sorts a text by its direct parent, as folders and placemarks both have a name and a
    // description. A later folder replaces the values of an earlier one.
    void take(const Element& element, std::string_view parent) {
        if (parent == "folder") {
            if (element.name == "name") track.name = String::fromTrimmed(element.text);
            if (element.name == "description") track.description = String::fromTrimmed(element.text);
        }
        if (placemarks.empty()) return;
        Placemark& placemark = placemarks.back();
        if (parent == "placemark" && element.name == "name") placemark.name = element.text;
        if (parent == "placemark" && element.name == "description") placemark.description = element.text;
        if (parent == "linestring" && element.name == "coordinates")
            placemark.points = readPoints(element.text);
    }

    // The caller passes only placemarks with at least one point. "Track" may have any number of
    // them, and other names need exactly two. Two points under an unknown name are dropped without
    // an error.
    void take(Placemark placemark) {
        if (placemark.name == "Track") {
            track.outline = std::move(placemark.points);
            if (track.name.toUtf8().size() > longestTrackName)
                throw quor::Exception(
                    translate("Track name is too long (max %0 Utf-8 encoded length).").arg(longestTrackName));
            return;
        }
        const auto kind = lineKind(placemark.name);
        if (!kind && placemark.points.size() > 2)
            throw quor::Exception(translate("The path \"%0\" has to be called \"Track\", as it has more than "
                                            "two points.")
                                      .arg(String(placemark.name)));
        if (placemark.points.size() != 2)
            throw quor::Exception(translate("Start/Finish/Split lines must have exactly two points."));
        if (kind)
            track.lines.push_back({.kind = *kind,
                                   .first = placemark.points[0],
                                   .second = placemark.points[1],
                                   .name = placemark.name,
                                   .description = placemark.description});
    }

    TrackDefinition& track;
    std::vector<Element> elements;
    std::vector<Placemark> placemarks;
};

// The heading counts clockwise from north, from 0 to below 2π. A line drawn north has an atan2 of
// 0, and 2.5π reduces to π/2, which is east. A line drawn east has -π/2, and 3π reduces to π,
// which is south. Starting from 2.5π keeps the sum positive, as fmod would keep a minus sign.
void measure(TrackLine& line, const TangentPlane& ground) {
    const PlanePoint from = ground.project(line.first), to = ground.project(line.second);
    const double east = to.east - from.east, north = to.north - from.north;
    line.centre = {(line.first.longitude + line.second.longitude) / 2,
                   (line.first.latitude + line.second.latitude) / 2,
                   (line.first.altitude + line.second.altitude) / 2};
    line.width = std::hypot(east, north);
    // A quarter turn to the right of the direction in which the line was drawn.
    line.heading = std::fmod(2.5 * std::numbers::pi - std::atan2(-east, north), 2 * std::numbers::pi);
}

std::string unpackKml(const String& path) {
    quor::ZipReader archive(path);
    for (uint64_t index = 0; index < archive.entryCount(); ++index) {
        const auto entry = archive.entry(index);
        if (!entry || !quor::lower(entry->name).ends_with(".kml")) continue;
        // A .kml entry that is too large, cannot be unpacked or has a different checksum ends the
        // search, and the exception below follows. Later entries are not tried.
        if (entry->size > mostUnpackedBytes) break;
        std::optional<std::string> text = archive.unpack(index);
        if (!text || quor::zipCrc(*text) != entry->crc) break;
        return std::move(*text);
    }
    throw quor::Exception(translate("Failed to unzip kmz file."));
}

} // namespace

TrackDefinition readKmlTrack(const String& path) {
    // The name taken from the file is a fallback, which the name of a folder in the KML replaces.
    // The search for a dot starts at 1, so that a leading dot does not leave an empty name.
    const String stem = quor::fileStemAll(path);
    TrackDefinition track{.name = stem.substr(0, stem.find('.', 1)), // "Spa.2024.kml" becomes "Spa"
                          .sourcePath = path,
                          .fileTime = quor::readFileModifiedTime(path)};
    const std::string file = quor::hasExtension(path, "kmz") ? unpackKml(path) : quor::readFileBytes(path);
    std::string_view text = file;
    if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
    KmlReader reader(track);
    if (text.empty() || !quor::XmlTokenizer(reader).read(text))
        throw quor::Exception(translate("Failed to parse kml file."));
    if (!track.startLine())
        throw quor::Exception(
            translate("Track must have a start or start/finish split. Call the path of two points across "
                      "the track \"Start/Finish\", with these capitals."));
    // A track without an outline is measured from its first line instead, which is why the check
    // for a start line comes before.
    const TangentPlane ground(track.outline.empty() ? track.lines.front().first : track.outline.front());
    for (TrackLine& line : track.lines) measure(line, ground);
    return track;
}
