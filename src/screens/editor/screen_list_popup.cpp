/*
 * Shows the tiles of the pages in a pop-up and reports the chosen one by a signal. The parent
 * keeps the focus, so key presses arrive through onKeyDown() and are passed on to the tiles or to
 * an open list. The options of the tiles are loaded once, on construction, and saved whenever the
 * pop-up is dismissed.
 */
#include "screens/editor/screen_list_popup.h"

#include "framework/models/settings_properties.h"
#include "framework/serial/xml/archive_xml.h"
#include "screens/library/screen_library_panel.h"
#include "screens/library/screen_library_source_setup.h"
#include "widgets/grid/model_grid.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/popups/shadow_frame.h"

ScreenListPopup::ScreenListPopup(wxWindow* parent, const std::shared_ptr<Setup>& setup)
    : TransientFrame(parent),
      library(new ScreenLibraryPanel(this, ScreenLibraryPanel::Option::HideDefaultPages)) {
    SetName(quor::String("ScreensFrame"));
    // Pop-ups have no border of their own: this colour is seen around the tiles.
    SetBackgroundColour(qwx::systemColour(wxSYS_COLOUR_GRAYTEXT));
    library->setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_BTNFACE));
    SetSizer(qwx::SizerChain::vertical(0).add(library, 1, wxEXPAND | wxALL, 1).build());
    new qwx::ShadowDecoratorFrame(this, 16);
    library->itemActivated.connect(this, &ScreenListPopup::choose);
    // Calls dismiss(), so it comes before the dismissed signal is connected; otherwise, the
    // options would be saved before they are loaded.
    setSetup(setup);
    settings().loadFromApp();
    dismissed.connect(this, [this] { settings().saveToApp(); });
}

quor::SettingsProperties ScreenListPopup::settings() const {
    quor::SettingsProperties all;
    all.append(quor::lenientXmlSetting("ScreenListPopup/options", [this](quor::Archive& archive) {
        if (const quor::ArchiveScope scope("opt", archive); scope) library->serialize(archive);
    }));
    return all;
}

void ScreenListPopup::setSetup(const std::shared_ptr<Setup>& setup) {
    dismiss();
    library->setSource(setup ? std::make_shared<ScreenLibrarySourceSetup>(qwx::CacheContext::current(), setup)
                             : nullptr);
}

void ScreenListPopup::showWithPage(uint16_t id) {
    constexpr int margin = 32;
    const wxWindow& parent = *GetParent();
    // A parent area of 1000 by 700 gives 936 by 636, as the margin is taken off on both sides. A
    // small parent still gives at least 240 by 240, which may reach beyond it.
    wxRect place = wxRect(parent.ClientToScreen({0, 0}), parent.GetClientSize()).Deflate(margin);
    place.SetSize({std::max(place.width, 240), std::max(place.height, 240)});
    library->reload();
    SetSize(place);
    Layout();
    popup();
    library->selectPageIds({id});
}

// Passes the keys on to the tiles. The editor below keeps the focus, but its gauges must not get the keys.
int ScreenListPopup::onKeyDown(wxKeyEvent& event) {
    const int key = event.GetKeyCode();
    // Keys with modifiers and the cancel keys are left to the usual handling, so shortcuts and
    // closing still work.
    if (event.HasModifiers() || qwx::TransientFilter::isCancelKey(event)) return qwx::App::Event_Skip;
    wxWindow* const openList = library->openList();
    // While a list is open, Enter belongs to the list and must not choose a page.
    if (!openList && (key == WXK_RETURN || key == WXK_NUMPAD_ENTER)) {
        choose();
    } else {
        wxKeyEvent down(wxEVT_KEY_DOWN, event);
        down.StopPropagation(); // else an open list would pass the key back endlessly
        wxWindow& receiver = openList ? *openList : library->grid().viewport();
        receiver.GetEventHandler()->ProcessEventLocally(down);
    }
    return qwx::App::Event_Processed;
}

// Reads the selection before closing, and closes before the signal, so that receivers find the
// pop-up gone. Id 0 means that no tile is selected: the pop-up then closes without a signal.
void ScreenListPopup::choose() {
    const uint16_t id = library->firstSelectedPageId().value_or(0);
    dismiss();
    if (id > 0) pageChosen.emit(id);
}
