/*
 * Lists the sensors of one library category in a grid and copies the one that the user picks into
 * the channel. Control runs two ways: refresh() starts from the channel's sensor, finds its equal
 * in the library and moves to its category, while onSelectionChanged() starts from the grid and
 * writes to the channel. Both end in showChosen(), which selects the row and shows the notes. The
 * methods share `category`, `chosen` and the flag `isSelecting`, which keeps a selection made by
 * code from being taken for a pick by the user.
 */
#include "features/channels/editor/channel_editor_page_library.h"

#include "framework/base/enum_traits.h"
#include "framework/base/exception.h"
#include "framework/base/value_scope.h"
#include "setup/channels/channel_sensors.h"
#include "setup/store/library_item.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/graphics/theme.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/model_combo_box.h"

using qwx::SizerChain;

ChannelEditorPageLibrary::ChannelEditorPageLibrary(wxWindow* parent)
    : ChannelEditorPage(parent),
      categories(controls.make<qwx::ModelComboBox>("categoryDropdown", wxCB_READONLY)),
      list(controls.make<qwx::ModelGridAuto>("sensorList", wxVSCROLL | wxHSCROLL | wxBORDER_THEME)),
      notes(controls.make<qwx::HtmlView>("notes")) {
    list->setDeleteKeyEnabled(false);
    list->behaviour.keepsSelectionByModel = true;
    // The grid keeps the proxy as its model; showCategory() only exchanges the proxy's source.
    list->setModel(&sorted);
    list->selectionChanged.connect(this, &ChannelEditorPageLibrary::onSelectionChanged);
    categories->indexSignal.connect(this, &ChannelEditorPageLibrary::showCategory);
    // If instance() throws, `library` stays null, the notes show the message and refresh() returns
    // at once.
    try {
        library = &SensorLibrary::instance();
        categories->setModel(&library->categories());
        categories->setSelectedIndex({0, 0});
    } catch (const quor::Exception& error) {
        setNotes(error.message());
    }
    rememberSorting();
    layOut();
}

/// The grid is deleted after the proxy, so it must release the proxy here.
ChannelEditorPageLibrary::~ChannelEditorPageLibrary() {
    isSelecting = true;
    categories->indexSignal.disconnect(this);
    list->selectionChanged.disconnect(this);
    list->setModel(nullptr);
}

void ChannelEditorPageLibrary::layOut() {
    categories->SetMinSize({controls.widthOfColumns(1), -1});
    constexpr int leastNotesWidth = 240;
    notes->SetMinSize({leastNotesWidth, -1});
    auto choice = SizerChain::horizontal();
    choice.add(controls.label("categoryLabel"), 0, wxALIGN_CENTRE_VERTICAL).add(categories);
    wxSizer* const panes = controls.split("splitter/main", controls.paneOf(list), controls.paneOf(notes),
                                          qwx::SplitDirection::SideBySide, controls.widthOfColumns(3));
    controls.setContent(
        SizerChain::vertical().add(controls.divider("box"), 0, wxEXPAND).add(choice).add(panes, 1, wxEXPAND));
}

// One lambda sets both the proxy's order and the header's arrow, so the two can't differ, whether
// the mode is the default or a restored one.
void ChannelEditorPageLibrary::rememberSorting() {
    const auto& modes = quor::EnumTraits<quor::ModelSortMode>::instance();
    qwx::HeaderView& header = qwx::addHeaderView(*list).attachSortProxy(sorted);
    const auto sort = [this, &header](quor::ModelSortMode mode) {
        sorted.setSort(0, mode);
        header.setSortIndicator(0, mode);
    };
    sort(quor::ModelSortMode::Ascending);
    // The setter holds its own copy of `sort`, as the local one ends with this method.
    controls.remember(std::make_shared<quor::SettingsPropertyLambda>(
        controls.keyOf("sort"), [this, &modes] { return quor::Variant(modes.toString(sorted.sortMode())); },
        [sort, &modes](const quor::Variant& text) { sort(modes.fromString(text.toString())); }));
}

void ChannelEditorPageLibrary::refresh() {
    if (!library) return;
    const auto sensor = sensorItem();
    const auto matches = [&](const Sensor& each) {
        return sensor && each && libraryItemEquals(each->storeItem(), sensor->storeItem());
    };
    // After a pick in the grid, `chosen` already equals the channel's sensor and is selected, so
    // nothing moves. If the user has browsed to another category, the selection is empty, and the
    // code below leads back to the sensor's own category.
    if (matches(chosen) && !list->modelSelection().isEmpty()) return;
    const auto& all = library->all().rows();
    const auto found = std::ranges::find_if(all, matches);
    chosen = found == all.end() ? nullptr : *found;
    if (chosen) {
        const auto& names = library->categories().rows();
        // The position becomes the row in the dropdown: the third category gives 2, and one that
        // isn't found gives 0.
        const auto own = std::ranges::find(names, library->findCategory(chosen->category()));
        categories->setSelectedIndex({own == names.end() ? 0 : int(own - names.begin()), 0});
    }
    showChosen();
}

void ChannelEditorPageLibrary::showCategory(const quor::ModelIndex& index) {
    {
        const quor::ValueScope selecting(isSelecting, true);
        list->clearSelection();
        // `former` keeps the old category alive until the proxy has its new source. An invalid
        // index gives a null category.
        const auto former = std::exchange(
            category, library->categories().isValid(index) ? library->categories().rowAt(index) : nullptr);
        sorted.setSourceModel(category.get());
    }
    showChosen();
}

void ChannelEditorPageLibrary::showChosen() {
    const quor::ValueScope selecting(isSelecting, true);
    quor::ModelSelection selection;
    quor::String text;
    // Rows count in the category, not in the sorted grid. If the chosen sensor is in another
    // category, the selection and the notes become empty.
    for (int row = 0; category && row < category->rowCount(); ++row) {
        if (category->rows()[size_t(row)] != chosen) continue;
        selection.select({row, 0});
        text = SetupItemAdaptor(chosen->storeItem()).getItem(TID_NOTES, 0).getString(VID_LONG_VARSTR);
    }
    list->setModelSelection(selection);
    list->ensureSourceSelectionVisible(selection);
    setNotes(text);
}

void ChannelEditorPageLibrary::onSelectionChanged() {
    const quor::ModelIndex index = list->modelSelection().first();
    if (isSelecting || !category || index.row() < 0 || index.row() >= category->rowCount()) return;
    const Sensor picked = category->rowAt(index);
    if (picked == chosen) return;
    // This comes before write(), so that a refresh caused by the write finds the new sensor
    // already in place.
    chosen = picked;
    showChosen();
    write("Set sensor from library on channel %0",
          [&] { setSensorFromLibrary(*channelItem(), SetupItemAdaptor(picked->storeItem())); });
}

void ChannelEditorPageLibrary::setNotes(const quor::String& text) {
    // Text with its own html tag is shown as it is. Other text, such as an error message, gets a
    // page in the colours of the theme.
    if (text.Contains(L"<html")) return void(notes->SetPage(text));
    const wxColour ink = qwx::isDarkTheme() ? wxColour(200, 200, 200) : GetForegroundColour();
    const quor::String head =
        quor::String(R"(<html><body bgcolor="%0" text="%1">)")
            .arg(quor::colourToString(qwx::toColourRgba(qwx::systemColour(wxSYS_COLOUR_WINDOW))))
            .arg(quor::colourToString(qwx::toColourRgba(ink)));
    notes->SetPage(head + text + "</body></html>");
}
