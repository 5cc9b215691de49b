#pragma once

#include "framework/models/random_access_model.h"
#include "framework/services/shell_path.h"
#include "widgets/windows/panel.h"

namespace qwx {

class ModelGrid;

class FilePlaceTraits : public quor::FieldTraitsColumns<quor::ShellPath> {
  public:
    FilePlaceTraits();
};

/// The list of places from which users start: their folders, the file system, and mounted volumes.
class FilePlacesPanel final : public Panel {
  public:
    explicit FilePlacesPanel(wxWindow* parent);

    /// Emitted when the user wants to go to a place.
    const quor::Signal<const quor::ShellPath&> placeSelected;

    /// Selects the folder if it is one of the places.
    void showFolder(const quor::ShellPath& folder);
    /// Looks for mounted volumes again. The list is updated once the disks have answered.
    void refresh();

  private:
    quor::DequeModel<quor::ShellPath, FilePlaceTraits> places;
    ModelGrid* const grid;
    quor::ShellPath shownFolder;
};

} // namespace qwx
