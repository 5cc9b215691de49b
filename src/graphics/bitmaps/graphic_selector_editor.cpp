/*
 * Lets the user edit the selector behind a channel, with a few fields above a grid of its entries.
 * setSetup and then setChannel choose what is shown, and setChannel gives the same selector to the
 * grid's model. Changes made in the fields and with the buttons go through edit, which makes them
 * in the setup and then refreshes the controls from it, while grid cells are changed by the model
 * itself. The flag updating is shared by edit and refreshControls: while it is set, signals from
 * the controls change nothing.
 */
#include "graphics/bitmaps/graphic_selector_editor.h"

#include <algorithm>
#include <utility>

#include "framework/base/translate.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/list_button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;
using qwx::SizerChain;

namespace {

template <class Window>
Window* withSelectorHelp(const std::string& key, Window* window) {
    quor::AssignHelpId("GraphicSelectorEditor/" + key, window);
    return window;
}

} // namespace

GraphicSelectorEditor::GraphicSelectorEditor(wxWindow* parent) : Panel(parent) {
    auto all = SizerChain::vertical();
    all.add(createFields());
    all.add(createButtons());
    createGrid();
    SetSizer(all.add(grid, 1, wxEXPAND).build());
    refreshControls();
    connectControls();
}

GraphicSelectorEditor::~GraphicSelectorEditor() {
    updating = true; // controls emit their values when they lose the focus
    grid->selectionChanged.disconnect(this);
    grid->endEdit(false);
    // The model is a member and is gone before the base class destroys the child windows. The grid
    // therefore lets go of it here, as model and as editor factory, and the children are destroyed
    // while the members still exist.
    grid->setEditorFactory(nullptr);
    grid->setModel(nullptr);
    DestroyChildren();
}

SizerChain GraphicSelectorEditor::createFields() {
    auto table = SizerChain::flex(0, 2);
    const auto addLabel = [&](const char* key, const String& text) {
        table.add(withSelectorHelp(key, new qwx::Label(this, text)), 0,
                  wxALIGN_RIGHT | wxALIGN_CENTRE_VERTICAL);
    };
    addLabel("nameLabel", translate("Graphic Selector Name"));
    nameEdit = withSelectorHelp("nameEdit", new qwx::TextEdit(this));
    nameEdit->SetMinSize({250, -1});
    table.add(nameEdit, 0, wxEXPAND);

    addLabel("channelLabel", translate("Input Channel"));
    inputPicker = withSelectorHelp("channelPicker", new ChannelPicker(this));
    table.add(inputPicker, 0, wxEXPAND);

    addLabel("selfTestDelayLabel", translate("Self Test Duration"));
    selfTestDelay = withSelectorHelp("selfTestDelay", new qwx::SpinBoxDouble(this, 0, 100, 0, 1));
    auto* const units = withSelectorHelp("selfTestDelayUnits", new qwx::Label(this, translate("[s]")));
    table.add(SizerChain::horizontal().add(selfTestDelay).add(units, 0, wxALIGN_CENTRE_VERTICAL));

    addLabel("selfTestIconLabel", translate("Self Test Icon"));
    selfTestIcon = withSelectorHelp("selfTestIcon", new qwx::SpinBox(this, 0, 100, 0));
    table.add(selfTestIcon);

    addLabel("countLabel", translate("Number of Graphics"));
    constexpr int fewest = GraphicSourceInput::fewestEntries;
    count = withSelectorHelp("countValue",
                             new qwx::SpinBox(this, fewest, GraphicSourceInput::mostEntries, fewest));
    table.add(count);
    return table;
}

SizerChain GraphicSelectorEditor::createButtons() {
    insertButton =
        withSelectorHelp("insertButton", new qwx::Button(this, FindThemedPng("plus"), translate("Insert")));
    deleteButton =
        withSelectorHelp("deleteButton", new qwx::Button(this, FindThemedPng("delete"), translate("Delete")));
    auto row = SizerChain::horizontal();
    row.add(insertButton).add(deleteButton);
    return row;
}

void GraphicSelectorEditor::createGrid() {
    grid = withSelectorHelp("grid", new qwx::ModelGrid(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME));
    wxWindow* const header = qwx::addHeaderView(*grid).window();
    header->SetSize(header->GetSize() + wxSize(0, GetCharHeight())); // titles have two lines
    grid->updateHeaderLayout();
    grid->setResizeMargin(1);
    grid->setCellRenderer(new qwx::ModelTraitsRenderer(model));
    grid->setModel(&model);
    grid->setEditorFactory(&model);
    grid->setSelectionMode(qwx::SelectionMode::CellOrRows);
    grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid->behaviour.keepsSelectionByModel = true;
    grid->setEditTriggers(qwx::EditTrigger::Usual | qwx::EditTrigger::Typing);
    grid->setToolTipsEnabled(true);
    grid->look.centreColumnsByDefault();
    grid->look.centreVertically();
    grid->setRowHeight(4 * (qwx::guiFontLineHeight() + 8) + 1); // the picker's four buttons
    grid->SetScrollRate(16, GetCharHeight());
    // These columns are as wide as the longer of their two title lines plus 24, but at least 48: a
    // text of 20 pixels gives 48, one of 60 gives 84.
    for (int column = 0; column < GraphicSelectorModel::MainGraphic; ++column) {
        const String title = model.getHeaderText(column);
        const int text =
            std::max(GetTextExtent(title.BeforeFirst('\n')).x, GetTextExtent(title.AfterFirst('\n')).x);
        grid->setColumnWidth(column, std::max(48, text + 24));
    }
    const auto takeColour = [this] {
        model.updateDisabledColour(qwx::toColourRgba(grid->look.backgroundColour()));
    };
    takeColour();
    grid->viewport().Bind(wxEVT_PAINT, [takeColour](wxPaintEvent& event) {
        takeColour(); // the theme may have changed
        event.Skip();
    });
    grid->viewport().Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
        // The grid handles the event too. CallAfter fits the columns later, from the event loop,
        // so they are measured against the new size and aren't changed inside the size handler.
        event.Skip();
        CallAfter(&GraphicSelectorEditor::fitGraphicColumns);
    });
}

int GraphicSelectorEditor::wantedWidth() const {
    constexpr int charactersOfGraphic = 28; // its preview, name and buttons
    return grid->columnAxis().itemStart(GraphicSelectorModel::MainGraphic) +
           charactersOfGraphic * grid->GetCharWidth();
}

void GraphicSelectorEditor::fitGraphicColumns() {
    constexpr int first = GraphicSelectorModel::MainGraphic;
    const int columns = grid->columnCount();
    if (columns <= first) return;
    // The graphic columns share the room right of the others equally: 800 pixels with a start of
    // 300 leave 250 for each of two. With little room or none, each still gets eight characters.
    const int room = grid->dataAreaRect().width - grid->columnAxis().itemStart(first);
    const int width = std::max(room / (columns - first), 8 * grid->GetCharWidth());
    for (int column = first; column < columns; ++column) grid->setColumnWidth(column, width);
}

void GraphicSelectorEditor::connectControls() {
    nameEdit->committed.connect(this, [this](String name) {
        edit([&] {
            if (name != channel->name()) setup->part<UnifiedChannelModel>().renameChannel(*channel, name);
        });
    });
    inputPicker->channelChanged.connect(this, &GraphicSelectorEditor::setInput);
    selfTestDelay->valueChanged.connect(this, [this](double seconds) {
        editSelector(translate("Set Graphic Selector Self Test Duration"),
                     [&] { selector->setSelfTestDelay(seconds); });
    });
    selfTestIcon->valueChanged.connect(this, [this](int64_t index) {
        editSelector(translate("Set Graphic Selector Self Test Icon"),
                     [&] { selector->setSelfTestIconIndex(int(index)); });
    });
    count->valueChanged.connect(this, [this](int64_t entries) {
        editSelector(translate("Set Graphic Selector Count"), [&] { selector->setCount(int(entries)); });
    });
    insertButton->clicked.connect(this, &GraphicSelectorEditor::insertEntry);
    deleteButton->clicked.connect(this, &GraphicSelectorEditor::deleteEntries);
    for (qwx::Button* const button : {insertButton, deleteButton}) qwx::keepKeyboardInList(*button, *grid);
    grid->selectionChanged.connect(this, &GraphicSelectorEditor::updateEnabledStates);
    watcher.changed.connect(this, &GraphicSelectorEditor::refreshControls);
}

// ---- Showing

void GraphicSelectorEditor::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Goes first, while the member still holds the old setup: an open cell edit ends there, and no
    // channel or selector of the old setup stays shown.
    setChannel(nullptr);
    const auto channels = newSetup ? newSetup->findPart<UnifiedChannelModel>() : nullptr;
    inputPicker->setModel(channels ? channels->getChannelFilterModel(ChannelFlag::Numeric) : nullptr);
    watcher.watch(newSetup.get());
    setup = newSetup;
    model.setAltGraphicsShown(setup && setup->getDisplayType().alternateGraphics.canBeAvailable());
    grid->updateLayout();
    fitGraphicColumns();
}

void GraphicSelectorEditor::setChannel(UnifiedChannel* newChannel) {
    showsMultiple = false;
    // Leads from the channel to its selector. If one of the steps finds nothing, wanted is null
    // and the grid becomes empty.
    const SetupChannel* const member =
        newChannel ? newChannel->firstMatching(ChannelFlag::BitmapSelector) : nullptr;
    const quor::GuardedPtr<GraphicSource> source = member ? graphicSourceForChannel(member->item()) : nullptr;
    const quor::GuardedPtr<GraphicSourceInput> wanted = source ? source->asInput() : nullptr;
    // The same selector keeps its selection and open cell, so calling this again for the shown
    // channel doesn't disturb the user. A null goes through even if the selector is null already,
    // so the model is cleared in that case too.
    if (!wanted || wanted != selector) {
        grid->endEdit(true);
        grid->clearSelection();
        selector = wanted;
        model.setSelector(selector);
    }
    channel = newChannel;
    inputPicker->setExcludedChannel(newChannel);
    refreshControls();
}

void GraphicSelectorEditor::showMultiple() {
    // setChannel resets showsMultiple, so the flag is set after it and the controls are refreshed
    // a second time to show the text.
    setChannel(nullptr);
    showsMultiple = true;
    refreshControls();
}

void GraphicSelectorEditor::refreshControls() {
    // Setting the controls may emit their signals. With updating set, edit drops them, and a
    // nested refresh returns here. During a change made by edit the flag is set as well, so the
    // refresh waits until that change is complete.
    if (std::exchange(updating, true)) return;
    nameEdit->setText(channel ? channel->name() : showsMultiple ? String(translate("{Multiple}")) : String());
    if (SetupChannel* const source = channel ? channel->source() : nullptr)
        inputPicker->setChannel(source);
    else
        inputPicker->setReferenceOf(channel ? channel->item() : nullptr, RID_INPUT);
    count->showValue(selector ? selector->count() : GraphicSourceInput::fewestEntries);
    selfTestDelay->showValue(selector ? selector->selfTestDelay() : 0);
    selfTestIcon->showValue(selector ? selector->selfTestIconIndex() : 0);
    updating = false;
    updateEnabledStates();
}

void GraphicSelectorEditor::updateEnabledStates() {
    // The direct children other than the two buttons depend on the channel alone. The buttons also
    // need a selector with room for one more or one less entry. Deleting needs a selection too,
    // which is why selectionChanged is connected to this method.
    for (wxWindow* const child : GetChildren())
        if (child != insertButton && child != deleteButton) child->Enable(bool(channel));
    const bool isEditable = channel && selector;
    insertButton->Enable(isEditable && selector->count() < GraphicSourceInput::mostEntries);
    deleteButton->Enable(isEditable && selector->count() > GraphicSourceInput::fewestEntries &&
                         !grid->modelSelection().isEmpty());
}

void GraphicSelectorEditor::selectRow(int row) {
    // Ignores rows that don't exist, such as -1 for an empty model or a place at the end where
    // nothing was inserted.
    if (!model.isValid({row, 0})) return;
    grid->setModelSelection(model.selectionOf({model.items()[row]}));
    grid->ensureVisible(row, -1);
}

// ---- Editing

void GraphicSelectorEditor::edit(const std::function<void()>& change) {
    // Drops signals that come from refreshControls or from within another change, and changes
    // without a channel or setup or during a replay. The callbacks can therefore use channel and
    // setup unchecked.
    if (updating || !channel || !setup || setup->isReplaying()) return;
    // The change may destroy this editor, so no member is touched afterwards until the guard has
    // been asked.
    const quor::Guard self(this);
    updating = true;
    runGuarded(this, change);
    if (!self.isAlive()) return;
    updating = false;
    refreshControls();
}

void GraphicSelectorEditor::editSelector(const String& stepName, const std::function<void()>& change) {
    if (selector) edit([&] { runAsStep(*setup, stepName, change); });
}

void GraphicSelectorEditor::setInput(UnifiedChannel* input) {
    edit([&] {
        // Picking the present input again makes no step: either the item of the present source
        // already belongs to the picked channel, or nothing is picked and there is no reference to
        // remove.
        const SetupChannel* const present = channel->source();
        if (input ? present && input->channelForItem(*present->item())
                  : !channel->item()->hasReference(RID_INPUT))
            return;
        runAsStep(*setup, translate("Set Graphic Selector Input"), [&] { channel->setSource(1, input); });
    });
}

void GraphicSelectorEditor::insertEntry() {
    grid->endEdit(true);
    const std::vector<int> rows = grid->modelSelection().rows();
    // The new entry goes below the first selected row: rows 2 and 4 give place 3. Without a
    // selection it goes to the end, which is place 5 if there are five rows.
    const int place = rows.empty() ? model.rowCount() : rows.front() + 1;
    editSelector(translate("Insert Graphic Selector Item"), [&] { selector->insertEntry(place); });
    selectRow(place);
}

void GraphicSelectorEditor::deleteEntries() {
    grid->endEdit(true);
    const quor::ModelSelection selection = grid->modelSelection();
    if (selection.isEmpty()) return;
    edit([&] { model.eraseSelection(selection); });
    // Selects the row that moved up into the first erased place, or else the last row: if rows 4
    // and 5 of six are erased, four are left and row 3 is selected.
    selectRow(std::min(model.rowCount() - 1, selection.rows().front()));
}
