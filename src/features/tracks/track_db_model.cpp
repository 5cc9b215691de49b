#include "features/tracks/track_db_model.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <unordered_map>

#include "features/tracks/track_outline_icon_source.h"
#include "framework/serial/xml/xml_entities.h"
#include "widgets/dialogs/notification.h"
#include "widgets/graphics/variant_graphics.h"

using quor::String;

namespace {

constexpr double conflictDistance = 250; // metres

/// Finds what lies near a place by the cube in which it is, and those around that.
class PlaceIndex {
  public:
    void add(const EarthCentredPoint& place) {
        places.push_back(place);
        cubes[cubeOf(place, 0, 0, 0)].push_back(places.size() - 1);
    }

    bool hasNeighbour(size_t number) const {
        for (int x = -1; x <= 1; ++x)
            for (int y = -1; y <= 1; ++y)
                for (int z = -1; z <= 1; ++z)
                    if (hasNeighbour(number, cubeOf(places[number], x, y, z))) return true;
        return false;
    }

  private:
    /// The earth is some 51,000 cubes wide.
    static int64_t cubeOf(const EarthCentredPoint& place, int x, int y, int z) {
        const auto step = [](double length, int more) {
            return int64_t(std::floor(length / conflictDistance)) + more;
        };
        return (step(place.x, x) * (1 << 20) + step(place.y, y)) * (1 << 20) + step(place.z, z);
    }

    bool hasNeighbour(size_t number, int64_t cube) const {
        const auto found = cubes.find(cube);
        return found != cubes.end() && std::ranges::any_of(found->second, [&](size_t other) {
                   const EarthCentredPoint &one = places[number], &two = places[other];
                   return other != number &&
                          std::hypot(one.x - two.x, one.y - two.y, one.z - two.z) < conflictDistance;
               });
    }

    std::vector<EarthCentredPoint> places;
    std::unordered_map<int64_t, std::vector<size_t>> cubes;
};

void showError(const String& text) {
    constexpr char key[] = "TrackDbModel/error";
    constexpr int shownTime = 10'000; // milliseconds
    auto& notifications = qwx::NotificationController::instance();
    if (notifications.find(key)) return;
    const auto notification = std::make_shared<qwx::Notification>();
    notification->severity = qwx::Notification::Error;
    notification->key = key;
    notification->html = quor::escapeEntities(text, L"'");
    notifications.add(notification);
    notification->setAutoHide(shownTime);
}

} // namespace

TrackDbModelNode::TrackDbModelNode(TrackPtr track, bool isChecked)
    : track(std::move(track)), isChecked(isChecked) {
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
    column.roleGetters[quor::ValueRole::SortKey] = [](const TrackDbModelNode& row) {
        return quor::Variant(String(row.track->name.Lower()));
    };
    column.bindValue([](const TrackDbModelNode& row) { return quor::Variant(row.isChecked); },
                     [](TrackDbModelNode& row, const quor::Variant& value) {
                         row.isChecked = value.toBool();
                         return true;
                     });
}

void TrackDbModel::followFolder(const String& folder) {
    loader = std::make_unique<TrackLoader>(folder);
    loader->trackLoaded.connect(this, &TrackDbModel::onTrackLoaded);
    loader->trackRemoved.connect(this, &TrackDbModel::onTrackRemoved);
    loader->loadError.connect(this, showError);
}

int TrackDbModel::rowOf(const TrackPtr& track) const {
    const auto found = std::ranges::find(rows(), track, &TrackDbModelNode::track);
    return found == rows().end() ? -1 : int(found - rows().begin());
}

void TrackDbModel::onTrackLoaded(const TrackPtr& track, const TrackPtr& former) {
    const int row = rowOf(former);
    if (row < 0) return append({track, false});
    rows()[row] = {track, rows()[row].isChecked};
    notifyChanged();
}

void TrackDbModel::onTrackRemoved(const TrackPtr& track) {
    eraseRow(rowOf(track));
}

wxCheckBoxState TrackDbModel::checkState() const {
    const auto count = std::ranges::count(rows(), true, &TrackDbModelNode::isChecked);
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
        GeoPoint start = track->startPosition();
        start.altitude = 0;
        starts.add(wgs84.toCartesian(start));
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
    databaseName = database.name;
    std::set<String> listed, held;
    for (const TrackPtr& track : database.tracks) held.insert(track->name);
    for (TrackDbModelNode& row : rows()) {
        listed.insert(row.track->name);
        row.isChecked = held.contains(row.track->name);
    }
    for (const TrackPtr& track : database.tracks)
        if (!listed.contains(track->name)) append({track, true});
    notifyChanged();
}
