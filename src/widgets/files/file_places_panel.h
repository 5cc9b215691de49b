#pragma once

#include "framework/models/random_access_model.h"
#include "framework/services/shell_path.h"
#include "widgets/windows/panel.h"

namespace qwx {

class ModelGrid;

/// A folder from which users start, and the name that it has for them.
struct FilePlaceItem {
    quor::String label; ///< when empty, the folder's own name
    quor::ShellPath location;
};

class FilePlaceItemTraits : public quor::FieldTraitsColumns<FilePlaceItem> {
  public:
    FilePlaceItemTraits();
};

/// The list of the places from which users start: their folders, the file system, and what is mounted.
class FilePlacesPanel final : public Panel {
  public:
    explicit FilePlacesPanel(wxWindow* parent);

    /// The user wants to go there.
    const quor::Signal<const quor::ShellPath&> placeSelected;

    /// Marks the place that the folder is, if any.
    void showFolder(const quor::ShellPath& folder);
    /// Looks again what is mounted. The list follows once the disks have answered.
    void refresh();

  private:
    quor::DequeModel<FilePlaceItem, FilePlaceItemTraits> places;
    ModelGrid* const grid;
    quor::ShellPath shownFolder;
};

} // namespace qwx
