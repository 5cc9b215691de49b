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

/// The base of the pages that list what one CAN port receives or sends. It follows the setup and the chosen
/// port, and refreshes once for all changes that come together. The editor of a cell stays open through its
/// own changes; after any other it begins anew, and what was typed in it is dropped.
///
/// An heir makes its windows by the functions here, and ends its constructor with `remember`.
class CanPage : public AppPanel, private SetupNodeListener {
  public:
    ~CanPage() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Catches up with the setup now, as commands do before they select what they have made.
    void refreshIfDirty();
    CanPortPanel& portPanel() const { return *ports; }
    /// The width tells when the page has to scroll.
    wxSize GetMinSize() const override { return {GetSizer() ? GetSizer()->GetMinSize().x : -1, -1}; }

  protected:
    CanPage(wxWindow* parent, const quor::String& name);

    /// Each page has one. The parents are windows in the page.
    CanPortPanel* createPortPanel(wxWindow* parent);
    /// A table that sorts, with the look of the CAN pages. The options tell its buttons, which stand below
    /// it.
    ItemTable* createTable(wxWindow* parent, std::unique_ptr<ItemListModel> model,
                           ItemTable::Editor::Options buttons);
    /// The box that switches all CAN identifiers of the program between hexadecimal and decimal digits.
    wxWindow* createHexBox(wxWindow* parent, std::string_view helpKey);
    /// Loads what the page keeps in the program's settings, and saves it when the setup or the page goes.
    void remember(quor::SettingsProperties settings);

    /// Whether the chosen port may be edited: it exists, isn't protected, and its setup isn't locked.
    bool canEdit() const;
    /// Where a setup keeps signals, requests and messages; null without a setup.
    quor::RCPtr<SetupGroup> channelGroup() const;

    // A refresh, also for another port or none. Neither step writes to the setup.

    /// Tells the tables what they list. Their rows are read afterwards.
    virtual void prepareTables() = 0;
    /// Fills and enables all else.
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

/// Makes each column as wide as its title and its `sizeText` need.
void fitColumnsToSamples(ItemTable& table);
/// Sorts by a column, as a click on its title does.
void sortTable(ItemTable& table, int column, quor::ModelSortMode mode = quor::ModelSortMode::Ascending);
/// Around a change of the model's columns: sorting and widths stay with their ids, and so does the selection.
void replaceColumns(ItemTable& table, const std::function<void()>& replace);
