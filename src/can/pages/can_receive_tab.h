#pragma once

#include <optional>

#include "can/pages/can_database_menu.h"
#include "can/pages/can_page.h"
#include "can/receive/can_setup_signal.h"
#include "widgets/inputs/data_bound_combo_box.h"

class CanMessageView;
class CanPortOptions;
class CanSignalsModel;
class ColumnChoiceMenu;
class ItemForm;

namespace qwx {
class Button;
class CheckBox;
class ScrolledForm;
} // namespace qwx

/// The page "CAN Receive". It lists the signals that a port receives, and shows the selected one in a form,
/// with a picture of its message. A port in OBD-II mode has another table.
class CanReceiveTab final : public CanPage {
  public:
    explicit CanReceiveTab(wxWindow* parent);
    ~CanReceiveTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    void selectAll() override { table().selectAll(); }
    /// Clears the selection. In a field of the form, Escape only moves the focus to the table.
    void selectNone() override;
    void cut() override;
    /// Copies the titles and the selected rows in a form that spreadsheets read. Secret signals are left out.
    void copy() override;
    bool deleteSelection() override { return deleteSignals("Delete Signals"); }
    bool canSelectAll() override { return true; }
    bool canSelectNone() override { return true; }
    bool canCut() override { return canDelete(); }
    bool canCopy() override { return !signalTable->selectedItems().empty(); }
    bool canDelete() override { return signalTable->canDelete(); }
    bool showNode(const quor::RCPtr<SetupNode>& node) override;

    /// Returns the table that is visible.
    ItemTable& table() const { return obdiiTable->IsShown() ? *obdiiTable : *signalTable; }
    ItemForm& form() const { return *signalForm; }
    CanPortOptions& options() const { return *portOptions; }
    CanMessageView& messageView() const { return *view; }
    qwx::DataBoundComboBox<uint32_t>& multiplexChooser() const { return *chooser; }
    CanDatabaseMenu& databaseMenu() { return databases; }
    qwx::Button& databaseButton() const { return *files; }
    qwx::Button& clearButton() const { return *clear; }
    qwx::CheckBox& predefinedBox() const { return *showPredefined; }

  private:
    void createPortBlock(wxWindow* parent);
    int heightAboveTables(int available) const;
    wxWindow* createLayoutBlock(wxWindow* parent);
    wxWindow* createTables(wxWindow* parent);
    void prepareTables() override;
    void updateControls() override;

    CanSetupSignal currentSignal() const;
    void followSelection();
    void updateMessageView();
    void updateMultiplexChooser(const CanSetupSignal& current);
    void relist();

    SetupItems addSignal();
    bool deleteSignals(const char* stepName);
    void clearPort();
    void popUpSignalMenu();

    CanSignalsModel* signalModel = nullptr;
    CanSignalsModel* obdiiModel = nullptr;
    ItemTable* signalTable = nullptr;
    ItemTable* obdiiTable = nullptr;
    ItemForm* signalForm = nullptr;
    wxWindow* portBlock = nullptr;
    qwx::ScrolledForm* portFields = nullptr;
    CanPortOptions* portOptions = nullptr;
    CanMessageView* view = nullptr;
    qwx::DataBoundComboBox<uint32_t>* chooser = nullptr;
    wxWindow* chooserLabel = nullptr;
    wxWindow* hiddenNotice = nullptr;
    qwx::Button* files = nullptr;
    qwx::Button* clear = nullptr;
    qwx::CheckBox* showPredefined = nullptr;
    std::unique_ptr<ColumnChoiceMenu> columns;
    CanDatabaseMenu databases;

    quor::SignalConnection selectionLink;
    SetupItems drawnItems; // the item of each field in `view`
    /// The multiplexor's value that the user has chosen in `chooser` for the selected signal.
    std::optional<uint32_t> chosenValue;
    CanSetupSignal drawnSignal;
    CanMultiplexor drawnMultiplex;
    bool isFillingChooser = false;
};
