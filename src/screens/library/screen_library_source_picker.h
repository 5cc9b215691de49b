#pragma once

#include "framework/models/standard_item_model.h"
#include "screens/library/library_file_scan.h"
#include "widgets/windows/panel.h"

class ScreenLibrarySource;

namespace quor {
class Archive;
}
namespace qwx {
class CacheContext;
class CheckBox;
class FileAddressBar;
class ModelComboBox;
} // namespace qwx

/// Lets the user choose where the library's tiles come from: a folder, or one setup in it.
class ScreenLibrarySourcePicker final : public qwx::Panel {
  public:
    ScreenLibrarySourcePicker(wxWindow* parent, qwx::CacheContext& cache);
    ~ScreenLibrarySourcePicker() override;

    /// Emitted when `createSource` may make another source than before.
    const quor::Signal<> changed;

    /// Makes the chosen source, without loading it. Returns null if the cache has been destroyed.
    std::shared_ptr<ScreenLibrarySource> createSource() const;
    /// Chooses a folder or a file. For a file, `changed` is emitted when its folder has been listed.
    void setPath(const quor::String& path);
    void updateFileList();
    /// Stores or loads the choice, in attributes of the archive's current element.
    void serialize(quor::Archive& archive);

  private:
    /// Returns the path of the selected file; empty if there is none.
    quor::String selectedFile() const;
    void showFiles(const std::vector<LibraryFile>& found);
    /// Selects a row, or none for -1. Emits no signal.
    void showRow(int row);
    void onFileSelected();
    void onFileBoxClicked(bool isTicked);
    void stepFile(int distance);

    const quor::GuardedPtr<qwx::CacheContext> cache;
    quor::StandardItemModel files;
    LibraryFileScan scan;
    quor::String chosenFile; // kept even while it isn't listed

    qwx::FileAddressBar* const addressBar;
    qwx::CheckBox* const fileBox;
    qwx::ModelComboBox* const fileList;
    qwx::CheckBox* subfolderBox;
};
