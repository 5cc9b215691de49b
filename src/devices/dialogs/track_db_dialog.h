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

/// Lists the tracks in the user's folder "Tracks", sends the checked ones to a display, and reads a display's
/// tracks. Closing only hides the dialog: when it is shown again, the same tracks are checked.
class TrackDbDialog final : public qwx::Dialog {
  public:
    /// The controller may be destroyed before the dialog.
    TrackDbDialog(wxWindow* parent, Display::DriverController& controller);

    /// Sends the checked tracks to a display. If tracks conflict or none is checked, asks the user first.
    void programDisplay();
    void readDisplay();
    /// Opens the file of the current track in the program that the user prefers for it.
    void openFile();
    bool Show(bool show = true) override;
    /// Closes the dialog. While a task is running, only asks the user if the task should end.
    void cancel() override;

    const quor::RefCountedGuardedPtr<TrackDbModel> tracks;
    qwx::AbstractModelGrid* const grid;
    qwx::Label* const problems; ///< shows the problems with the folder's files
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
    /// Returns the selected track; null if there is none, or if it has no file.
    TrackPtr currentTrack() const;
    bool confirmTracks();
    /// Adds the display's tracks to the list, and warns of tracks without a file.
    void mergeTracks(const TrackDatabase& database);
    bool isDisplayAtWork();

    const quor::GuardedPtr<Display::DriverController> controller;
    const quor::String folder;
    quor::ModelProxySort sorted;
    quor::GuardedPtr<DeviceTaskDialog> taskDialog;
};
