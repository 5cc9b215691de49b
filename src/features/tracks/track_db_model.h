#pragma once

#include <wx/checkbox.h>

#include "features/tracks/track_database_file.h"
#include "features/tracks/track_loader.h"
#include "framework/models/random_access_model.h"
#include "widgets/graphics/icon.h"

struct TrackDbModelNode {
    TrackDbModelNode(TrackPtr track, bool isChecked);

    TrackPtr track;
    bool isChecked; ///< whether it goes into the display
    qwx::Icon icon; ///< empty for a track that came from a display
};

class TrackDbModelTraits : public quor::FieldTraitsColumns<TrackDbModelNode> {
  public:
    TrackDbModelTraits();
};

/// The tracks that the user can send to a display: those drawn in the files of a folder, and those that a
/// display had. One column shows where each begins, with a box to check.
class TrackDbModel final : public quor::VectorModel<TrackDbModelNode, TrackDbModelTraits> {
  public:
    /// Lists the tracks in the folder from now on, whatever happens to them.
    void followFolder(const quor::String& folder);
    /// Tells once more which of its files can't be read.
    void readFolderAgain() const { loader->requestScan(); }
    /// Those files, as `TrackLoader` tells them.
    const quor::Signal<const quor::StringList&> loadingFailed;

    wxCheckBoxState checkState() const;
    void setAllChecked(bool isChecked);
    /// Two checked tracks conflict when they have one name, or when their laps begin less than 250 m apart:
    /// a display can't tell them apart. Answers all that are in a conflict, each once.
    std::vector<TrackPtr> findConflicts() const;

    /// The checked tracks, under the name that the display's database had when it was merged last.
    TrackDatabase checkedDatabase() const;
    /// Checks the tracks that a display has, by their names, and no others. Of several with one name, that is
    /// the nearest. Those that aren't listed yet are added.
    void mergeTracks(const TrackDatabase& database);

  private:
    void onTrackLoaded(const TrackPtr& track, const TrackPtr& former);
    void onTrackRemoved(const TrackPtr& track);
    int rowOf(const TrackPtr& track) const;
    /// Of the same track, if it came from a display.
    int rowFromDisplay(const TrackDefinition& track) const;

    quor::String databaseName;
    std::unique_ptr<TrackLoader> loader;
};
