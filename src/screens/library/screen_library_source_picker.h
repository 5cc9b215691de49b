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

/// Lets the user choose where the library's tiles come from: a folder, with its subfolders or without, or one
/// setup in it.
class ScreenLibrarySourcePicker final : public qwx::Panel {
  public:
    ScreenLibrarySourcePicker(wxWindow* parent, qwx::CacheContext& cache);
    ~ScreenLibrarySourcePicker() override;

    /// `createSource` would make another one now.
    const quor::Signal<> changed;

    /// It isn't loaded yet. Null once the cache is gone.
    std::shared_ptr<ScreenLibrarySource> createSource() const;
    /// A folder, or a file in one. A file counts once the folder is listed, which `changed` tells.
    void setPath(const quor::String& path);
    void updateFileList();
    /// The choice, in attributes of the archive's current element.
    void serialize(quor::Archive& archive);

  private:
    /// Empty without one.
    quor::String selectedFile() const;
    void showFiles(const std::vector<LibraryFile>& found);
    /// -1 selects none. Nothing is emitted.
    void showRow(int row);
    void onFileSelected();
    void onFileBoxClicked(bool isTicked);
    void stepFile(int distance);

    const quor::GuardedPtr<qwx::CacheContext> cache;
    quor::StandardItemModel files;
    LibraryFileScan scan;
    quor::String chosenFile; // also while it isn't listed

    qwx::FileAddressBar* const addressBar;
    qwx::CheckBox* const fileBox;
    qwx::ModelComboBox* const fileList;
    qwx::CheckBox* subfolderBox;
};
