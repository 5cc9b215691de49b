#pragma once

#include <memory>

#include "features/tracks/track_db_model.h"
#include "framework/models/model_proxy_sort.h"
#include "widgets/frames/dialog.h"

class DeviceTaskDialog;

namespace Display {
class DriverController;
}

namespace qwx {
class AbstractModelGrid;
class CheckBox;
class Label;
} // namespace qwx

/// Lists the tracks in the user's folder "Tracks", sends the checked ones to a display, and reads those that
/// a display has. Once closed it is shown again, so that the user finds the same tracks checked.
class TrackDbDialog final : public qwx::Dialog {
  public:
    /// The controller may end first.
    TrackDbDialog(wxWindow* parent, Display::DriverController& controller);

    /// Asks first when that clears the display, or when it could mix up tracks.
    void programDisplay();
    void readDisplay();
    /// Opens the file of the current track in the program that the user prefers for it.
    void openFile();
    bool Show(bool show = true) override;
    /// Stays open while a display is at work, unless the user ends that.
    void cancel() override;

    const quor::RefCountedGuardedPtr<TrackDbModel> tracks;
    qwx::AbstractModelGrid* const grid;
    qwx::Label* const problems; ///< of the folder's files
    qwx::CheckBox* const checkAll;
    qwx::Button* const openButton;
    qwx::Button* const exploreButton;
    qwx::Button* const readButton;
    qwx::Button* const programButton;

  private:
    void setUpGrid();
    void connectControls();
    void showCheckState();
    void showProblems(const quor::StringList& files);
    /// Null without one that has a file.
    TrackPtr currentTrack() const;
    bool confirmTracks();
    /// Tells where the display's tracks differ from those in the folder.
    void mergeTracks(const TrackDatabase& database);
    bool isDisplayAtWork();

    const quor::GuardedPtr<Display::DriverController> controller;
    const quor::String folder;
    quor::ModelProxySort sorted;
    quor::GuardedPtr<DeviceTaskDialog> taskDialog;
};
