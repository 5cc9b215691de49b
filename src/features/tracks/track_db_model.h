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
/// were read from a display.
class TrackDbModel final : public quor::VectorModel<TrackDbModelNode, TrackDbModelTraits> {
  public:
    /// Lists the tracks in the folder, and follows changes of its files.
    void followFolder(const quor::String& folder);
    /// Reads the folder again, and reports its problems again.
    void readFolderAgain() const { loader->requestScan(); }
    /// Emitted like `TrackLoader::loadingFailed`.
    const quor::Signal<const quor::StringList&> loadingFailed;

    wxCheckBoxState checkState() const;
    void setAllChecked(bool isChecked);
    /// Returns the checked tracks that a display can't distinguish: those with the same name, and those that
    /// start less than 250 m apart.
    std::vector<TrackPtr> findConflicts() const;

    TrackDatabase checkedDatabase() const;
    /// Checks the boxes of a display's tracks, and no others. Adds tracks that aren't listed yet.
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
