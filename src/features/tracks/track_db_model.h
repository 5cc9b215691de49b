#pragma once

#include <wx/checkbox.h>

#include "features/tracks/track_database_file.h"
#include "features/tracks/track_loader.h"
#include "framework/models/random_access_model.h"
#include "widgets/graphics/icon.h"

struct TrackDbModelNode {
    TrackDbModelNode(TrackPtr track, bool isChecked);

    TrackPtr track;
    bool isChecked; ///< true if it will be sent to the display
    qwx::Icon icon; ///< empty for a track that came from a display
};

class TrackDbModelTraits : public quor::FieldTraitsColumns<TrackDbModelNode> {
  public:
    TrackDbModelTraits();
};

/// The tracks that the user can send to a display: those in the KML and KMZ files of a folder, and those that
/// were read from a display. The only column shows the name and the start of each, with a check box.
class TrackDbModel final : public quor::VectorModel<TrackDbModelNode, TrackDbModelTraits> {
  public:
    /// Lists the tracks in the folder, and follows changes of its files.
    void followFolder(const quor::String& folder);
    /// Reads the folder again, which emits `loadingFailed` again if files can't be read.
    void readFolderAgain() const { loader->requestScan(); }
    /// Emitted like `TrackLoader::loadingFailed`, with the same texts.
    const quor::Signal<const quor::StringList&> loadingFailed;

    wxCheckBoxState checkState() const;
    void setAllChecked(bool isChecked);
    /// Returns all tracks that are in a conflict, each once. Two checked tracks conflict if they have the
    /// same name, or if their laps begin less than 250 m apart: a display can't distinguish them.
    std::vector<TrackPtr> findConflicts() const;

    /// Returns the checked tracks, with the name of the database that was merged last.
    TrackDatabase checkedDatabase() const;
    /// Checks the boxes of a display's tracks, and no others. Of several tracks with the same name, takes the
    /// one that starts nearest. Adds tracks that aren't listed yet.
    void mergeTracks(const TrackDatabase& database);

  private:
    void onTrackLoaded(const TrackPtr& track, const TrackPtr& former);
    void onTrackRemoved(const TrackPtr& track);
    int rowOf(const TrackPtr& track) const;
    /// Returns the row of a track from a display with the same name and nearly the same start, or -1.
    int rowFromDisplay(const TrackDefinition& track) const;

    quor::String databaseName;
    std::unique_ptr<TrackLoader> loader;
};
