#pragma once

#include <set>

#include "framework/models/model_proxy_hide.h"
#include "screens/library/screen_library_model.h"

class ScreenLibraryModelRenderer;
class ScreenLibrarySelection;
class Setup;
class wxSizer;
class wxWindow;

namespace quor {
class SettingsProperty;
}
namespace qwx {
class AbstractModelGrid;
class CheckBox;
} // namespace qwx

/// A list from which the user chooses pages of a setup. Its first row is "All Screens". Unused pages are
/// hidden, unless the box "Show Unused Screens" below the list is ticked.
///
/// The window that shows the list owns this object. Until `create` is called, only `model` may be used.
class ScreensListGridUI final : public quor::GuardedObject {
  public:
    ScreensListGridUI();
    ~ScreensListGridUI() override;

    /// Emitted when the result of `selectedPageIds` has changed, for any reason.
    const quor::Signal<> selectionChanged;

    /// Creates the list and the box, and returns their layout. Throws std::logic_error if it is called twice.
    wxSizer* create(wxWindow* parent);
    /// Sets the setup, and selects "All Screens". Without a setup, there are no rows.
    void setSetup(const std::shared_ptr<Setup>& setup);
    /// Shows these pages from now on, even if they are unused.
    void listAlways(const std::vector<uint16_t>& ids);

    /// The numbers of the selected pages that aren't hidden, in ascending order. 0 stands for "All Screens".
    std::vector<uint16_t> selectedPageIds() const;
    void selectPageIds(const std::vector<uint16_t>& ids);

    /// The list. By default, the user can select several rows with Ctrl and Shift.
    qwx::AbstractModelGrid& grid() const { return *list; }
    qwx::CheckBox& showUnusedBox() const { return *showUnused; }
    std::shared_ptr<quor::SettingsProperty> showUnusedSetting(const quor::String& key) const;
    ScreenLibraryModelRenderer& renderer() const;
    /// The grid's root model.
    const ScreenLibraryModel& model() const { return pages; }

  private:
    bool isUnused(const ScreenLibraryItem::Pointer& item) const;
    void tellSelection();

    ScreenLibraryModel pages;
    quor::ModelProxyHide usedPages;
    std::set<ScreenLibraryItem::Pointer> alwaysListed;
    qwx::AbstractModelGrid* list = nullptr;
    qwx::CheckBox* showUnused = nullptr;
    std::unique_ptr<ScreenLibrarySelection> selection;
    std::vector<uint16_t> toldIds;
};
