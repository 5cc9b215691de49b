/*
 * Keeps one list of tracks from two sources, a folder and a display, and tells which of them are
 * checked. Signals of the loader add, replace and erase rows, while mergeTracks checks or adds the
 * tracks of a display. Both try to match a track with a row that is already there, by name and by
 * the distance between starts, so that a circuit known to both sources needn't be listed twice.
 * The checked rows are the input for findConflicts and for the database that is sent.
 */
#include "features/tracks/track_db_model.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <unordered_map>

#include "features/tracks/track_outline_icon_source.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/xml_entities.h"
#include "widgets/dialogs/notification.h"
#include "widgets/graphics/variant_graphics.h"

using quor::String;

namespace {

// Also the side of the cubes in PlaceIndex, which relies on both being equal.
constexpr double conflictDistance = 250; // metres

/// Finds places near each other quickly, by dividing space into cubes.
class PlaceIndex {
  public:
    void add(const EarthCentredPoint& place) {
        places.push_back(place);
        cubes[cubeOf(place, 0, 0, 0)].push_back(places.size() - 1);
    }

    // Places less than one side apart are at most one cube apart along each axis. The 27 cubes
    // around a place thus contain all its neighbours.
    bool hasNeighbour(size_t number) const {
        for (int x = -1; x <= 1; ++x)
            for (int y = -1; y <= 1; ++y)
                for (int z = -1; z <= 1; ++z)
                    if (hasNeighbour(number, cubeOf(places[number], x, y, z))) return true;
        return false;
    }

  private:
    /// Returns the number of a cube. x, y and z count from the cube that contains the place.
    static int64_t cubeOf(const EarthCentredPoint& place, int x, int y, int z) {
        const auto step = [](double length, int more) {
            // Rounds down below zero too, so that all cubes have the same size: -100 is in step
            // -1, and 100 in step 0.
            return int64_t(std::floor(length / conflictDistance)) + more;
        };
        // Packs three steps into one number, with 20 bits for each of y and z. On the earth's
        // surface, steps stay within about 25,600 of zero (6,400 km / 250 m), so different cubes
        // get different numbers.
        return (step(place.x, x) * (1 << 20) + step(place.y, y)) * (1 << 20) + step(place.z, z);
    }

    bool hasNeighbour(size_t number, int64_t cube) const {
        const auto found = cubes.find(cube);
        return found != cubes.end() && std::ranges::any_of(found->second, [&](size_t other) {
                   const EarthCentredPoint &one = places[number], &two = places[other];
                   // The place itself is in the middle cube and mustn't count as its own
                   // neighbour.
                   return other != number &&
                          std::hypot(one.x - two.x, one.y - two.y, one.z - two.z) < conflictDistance;
               });
    }

    std::vector<EarthCentredPoint> places;
    std::unordered_map<int64_t, std::vector<size_t>> cubes;
};

EarthCentredPoint startOf(const TrackDefinition& track) {
    GeoPoint start = track.startPosition();
    // Starts are compared on the ellipsoid, so that different altitudes don't add to their
    // distance.
    start.altitude = 0;
    return wgs84.toCartesian(start);
}

double distanceOfStarts(const TrackDefinition& track, const TrackDefinition& other) {
    const EarthCentredPoint one = startOf(track), two = startOf(other);
    return std::hypot(one.x - two.x, one.y - two.y, one.z - two.z);
}

void showErrors(const quor::StringList& files) {
    constexpr char key[] = "TrackDbModel/error";
    constexpr int shownTime = 10'000; // milliseconds
    constexpr size_t mostLines = 8;
    String html;
    for (size_t line = 0; line < std::min(files.size(), mostLines); ++line)
        html += (line == 0 ? "" : "<br>") + quor::escapeEntities(files[line], L"'");
    if (files.size() > mostLines)
        html += "<br>" + quor::translate("and %0 more").arg(files.size() - mostLines).text();

    auto& notifications = qwx::NotificationController::instance();
    // The key finds the notification of an earlier scan, so a new text replaces it instead of
    // piling up. The same text leaves it as it is, and an empty list just closes it.
    if (const qwx::NotificationPtr former = notifications.find(key)) {
        if (former->html == html) return;
        former->close();
    }
    if (files.empty()) return;
    const auto notification = std::make_shared<qwx::Notification>();
    notification->severity = qwx::Notification::Error;
    notification->key = key;
    notification->html = html;
    notifications.add(notification);
    notification->setAutoHide(shownTime);
}

} // namespace

TrackDbModelNode::TrackDbModelNode(TrackPtr track, bool isChecked)
    : track(std::move(track)), isChecked(isChecked) {
    // Uses the member, as the parameter of the same name has been moved from.
    if (!this->track->sourcePath.empty())
        icon = qwx::Icon(std::make_shared<TrackOutlineIconSource>(this->track));
}

TrackDbModelTraits::TrackDbModelTraits() {
    Column& column = columns.emplace_back();
    column.flags = quor::ModelFlag::CheckBox;
    column.showsIcon = true;
    column.textGetter = [](const TrackDbModelNode& row) { return row.track->summary(); };
    column.secondTextGetter = [](const TrackDbModelNode& row) { return row.track->description; };
    column.roleGetters[quor::ValueRole::Icon] = [](const TrackDbModelNode& row) {
        return qwx::toVariant(row.icon);
    };
    // Sorting by the name in lower case ignores capitals.
    column.roleGetters[quor::ValueRole::SortKey] = [](const TrackDbModelNode& row) {
        return quor::Variant(String(row.track->name.Lower()));
    };
    column.bindCheck([](const TrackDbModelNode& row) { return quor::Variant(row.isChecked); },
                     [](TrackDbModelNode& row, const quor::Variant& value) {
                         row.isChecked = value.toBool();
                         return true;
                     });
}

void TrackDbModel::followFolder(const String& folder) {
    // The loader starts its first scan at once, but its signals are emitted later in the UI
    // thread. Connecting after the construction therefore misses nothing, if this is called in
    // that thread. It must be called before readFolderAgain, which uses the loader without a
    // check.
    loader = std::make_unique<TrackLoader>(folder);
    loader->trackLoaded.connect(this, &TrackDbModel::onTrackLoaded);
    loader->trackRemoved.connect(this, &TrackDbModel::onTrackRemoved);
    loader->loadingFailed.connect(this, [this](const quor::StringList& files) {
        showErrors(files);
        loadingFailed.emit(files);
    });
}

int TrackDbModel::rowOf(const TrackPtr& track) const {
    // Compares pointers, not contents: a file that is read again gives another track, even with
    // the same text.
    const auto found = std::ranges::find(rows(), track, &TrackDbModelNode::track);
    return found == rows().end() ? -1 : int(found - rows().begin());
}

int TrackDbModel::rowFromDisplay(const TrackDefinition& track) const {
    const auto found = std::ranges::find_if(rows(), [&](const TrackDbModelNode& row) {
        return row.track->sourcePath.empty() && row.track->name == track.name &&
               distanceOfStarts(*row.track, track) < conflictDistance;
    });
    return found == rows().end() ? -1 : int(found - rows().begin());
}

void TrackDbModel::onTrackLoaded(const TrackPtr& track, const TrackPtr& former) {
    // A file that is read for the first time takes over the row of a matching track from a
    // display. Otherwise the circuit would be listed twice.
    const int row = former ? rowOf(former) : rowFromDisplay(*track);
    if (row < 0) return append({track, false});
    // Makes a new node, so that the icon fits the new track, but keeps the user's check mark.
    rows()[row] = {track, rows()[row].isChecked};
    notifyChanged();
}

void TrackDbModel::onTrackRemoved(const TrackPtr& track) {
    if (const int row = rowOf(track); row >= 0) eraseRow(row);
}

wxCheckBoxState TrackDbModel::checkState() const {
    const auto count = std::ranges::count(rows(), true, &TrackDbModelNode::isChecked);
    // Tested first, so that an empty list counts as unchecked and not as fully checked.
    if (count == 0) return wxCHK_UNCHECKED;
    return count == rowCount() ? wxCHK_CHECKED : wxCHK_UNDETERMINED;
}

void TrackDbModel::setAllChecked(bool isChecked) {
    for (TrackDbModelNode& row : rows()) row.isChecked = isChecked;
    notifyChanged();
}

std::vector<TrackPtr> TrackDbModel::findConflicts() const {
    const std::vector<TrackPtr> tracks = checkedDatabase().tracks;
    std::map<String, int> countByName;
    PlaceIndex starts;
    for (const TrackPtr& track : tracks) {
        ++countByName[track->name];
        // Places are added in the order of `tracks`, so that a track and its place have the same
        // number below.
        starts.add(startOf(*track));
    }
    std::vector<TrackPtr> conflicts;
    for (size_t number = 0; number < tracks.size(); ++number)
        if (countByName[tracks[number]->name] > 1 || starts.hasNeighbour(number))
            conflicts.push_back(tracks[number]);
    return conflicts;
}

TrackDatabase TrackDbModel::checkedDatabase() const {
    TrackDatabase database{.name = databaseName};
    for (const TrackDbModelNode& row : rows())
        if (row.isChecked) database.tracks.push_back(row.track);
    return database;
}

void TrackDbModel::mergeTracks(const TrackDatabase& database) {
    // Kept so that checkedDatabase can give the display its own name back.
    databaseName = database.name;
    std::multimap<String, int> listed;
    // Maps names to row numbers. A multimap is needed because several rows can have the same name.
    for (int number = 0; TrackDbModelNode & row : rows()) {
        row.isChecked = false;
        listed.emplace(row.track->name, number++);
    }
    for (const TrackPtr& track : database.tracks) {
        int nearest = -1;
        double least = std::numeric_limits<double>::infinity();
        for (auto [row, last] = listed.equal_range(track->name); row != last; ++row) {
            const TrackDbModelNode& known = rows()[row->second];
            const double distance = distanceOfStarts(*known.track, *track);
            // A checked row already stands for a track of this database, and accepts another one
            // only if that starts nearby. If "Oval" was checked for a track at the same place, a
            // second "Oval" 5000 m away is added as a new row. Unchecked rows are accepted at any
            // distance.
            const bool isTaken = known.isChecked && distance >= conflictDistance;
            if (isTaken || distance >= least) continue;
            nearest = row->second;
            least = distance;
        }
        if (nearest < 0) {
            // The number is taken before the row is appended, when rowCount is still the index
            // that it will get. Later tracks of the same name can then find it.
            listed.emplace(track->name, rowCount());
            append({track, true});
        } else {
            rows()[nearest].isChecked = true;
        }
    }
    notifyChanged();
}
