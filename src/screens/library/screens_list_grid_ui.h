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

/// A list from which the user chooses pages of a setup, with "All Screens" in its first row. Pages that are
/// still as they were made are left out, unless the box below it says "Show Unused Screens".
///
/// It is a member of the window that shows it. All but `create` and `model` needs the windows.
class ScreensListGridUI final : public quor::GuardedObject {
  public:
    ScreensListGridUI();
    ~ScreensListGridUI() override;

    /// `selectedPageIds` answers something else, whoever has caused that.
    const quor::Signal<> selectionChanged;

    /// Makes the windows, and hands over their layout. Throws std::logic_error the second time.
    wxSizer* create(wxWindow* parent);
    /// Selects "All Screens". Null leaves no rows.
    void setSetup(const std::shared_ptr<Setup>& setup);
    /// Shows these pages of the setup from now on, used or not.
    void listAlways(const std::vector<uint16_t>& ids);

    /// Of the rows that are shown, in ascending order. 0 stands for "All Screens".
    std::vector<uint16_t> selectedPageIds() const;
    void selectPageIds(const std::vector<uint16_t>& ids);

    /// It selects whole rows, several with Ctrl and Shift.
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
