#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include <wx/sizer.h>

#include "framework/models/settings_properties.h"
#include "setup/model/setup_node.h"
#include "setup/panels/app_panel.h"
#include "setup/panels/item_table.h"

class CanPortPanel;

/// The base class of the pages that list what one CAN port receives or sends. It follows the setup and the
/// chosen port. Several changes that come together cause only one refresh.
///
/// A derived class creates its windows with the functions of this class, and calls `remember` at the end of
/// its constructor.
class CanPage : public AppPanel, private SetupNodeListener {
  public:
    ~CanPage() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Refreshes the page at once if the setup has changed. Commands call it before they select new items.
    void refreshIfDirty();
    CanPortPanel& portPanel() const { return *ports; }
    /// Returns only a width. If the window is narrower, the page scrolls.
    wxSize GetMinSize() const override { return {GetSizer() ? GetSizer()->GetMinSize().x : -1, -1}; }

  protected:
    CanPage(wxWindow* parent, const quor::String& name);

    /// Creates the port panel. Each page must have one. `parent` is a window of the page.
    CanPortPanel* createPortPanel(wxWindow* parent);
    /// Creates a table that can be sorted and has the look of the CAN pages. `buttons` are the buttons below
    /// the table.
    ItemTable* createTable(wxWindow* parent, std::unique_ptr<ItemListModel> model,
                           ItemTable::Editor::Options buttons);
    /// Creates a check box that switches all CAN identifiers of the program between hexadecimal and decimal
    /// digits.
    wxWindow* createHexBox(wxWindow* parent, std::string_view helpKey);
    /// Loads the page's layout from the program's settings. It is saved when the setup or the page is closed.
    void remember(quor::SettingsProperties settings);

    /// True if the chosen port exists and isn't protected, and if its setup isn't locked.
    bool canEdit() const;
    /// Returns the group in which a setup has signals, requests and messages; null without a setup.
    quor::RCPtr<SetupGroup> channelGroup() const;

    // These functions refresh the page, even when there is no port. They must not write to the setup.

    /// Tells the tables which items to list. Their rows are read afterwards.
    virtual void prepareTables() = 0;
    /// Fills and enables all other controls.
    virtual void updateControls() = 0;

    void onSettingsChanged() override;

  private:
    void onNodeEvent(const SetupNodeEvent&) override;
    void refresh();

    quor::RCPtr<SetupNode> root;
    CanPortPanel* ports = nullptr;
    std::vector<ItemTable*> tables;
    quor::SettingsProperties layout;
    bool isDirty = false;
};

/// Makes each column wide enough for its title and its `sizeText`.
void fitColumnsToSamples(ItemTable& table);
/// Sorts by a column, as if the user had clicked its title.
void sortTable(ItemTable& table, int column, quor::ModelSortMode mode = quor::ModelSortMode::Ascending);
/// Runs a function that changes the model's columns. Columns with the same id keep their width, and the table
/// keeps its sorting and its selection.
void replaceColumns(ItemTable& table, const std::function<void()>& replace);
