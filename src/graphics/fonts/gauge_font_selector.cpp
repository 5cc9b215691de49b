/*
 * Lets the user edit a font with a face box, style buttons, a size box, a dialog and a menu of the
 * setup's fonts. Each control turns its change into an `Edit` function and passes it to `choose`,
 * which tries it on a copy of `current` and emits it if the result is valid. `setFont` fills the
 * controls from a font, and `setMultiple` then marks them as standing for several fonts, in which
 * case `current` stays the first font.
 */
#include "graphics/fonts/gauge_font_selector.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "graphics/fonts/gauge_font_dialog.h"
#include "graphics/fonts/gauge_font_faces_model.h"
#include "graphics/fonts/gauge_font_model.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/bitmap_toggle_button.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"
#include "widgets/windows/unread_text.h"

namespace {

constexpr int smallestSize = 2, largestSize = 999;

void resize(GaugeFont& font, int64_t size) {
    // Clamps before narrowing to 16 bits: 70000 becomes 999, whereas a plain cast would give 4464.
    // Stepping down from 2 gives 1, which is clamped back to 2 and so changes nothing.
    const auto wanted = uint16_t(std::clamp<int64_t>(size, smallestSize, largestSize));
    if (font.size == wanted) return;
    font.size = wanted;
    font.resetCell();
}

} // namespace

GaugeFontSelector::GaugeFontSelector(wxWindow* parent, quor::String title, const GaugeFont& font, long style)
    : Panel(parent),
      title(std::move(title)),
      face(new qwx::TextEdit(this, {}, style)),
      bold(new qwx::BitmapToggleButton(this)),
      italic(new qwx::BitmapToggleButton(this)),
      picker(new qwx::Button(this, "...")),
      dropDown(new qwx::Button(this, FindThemedPng("drop-down"))),
      size(new qwx::SpinBox(this, smallestSize, largestSize, 14, style)),
      suggestions(face, this) {
    layOut(style & wxBORDER_NONE);
    setFont(font);
    connectFaceBox();
    picker->clicked.connect(this, [this] { runGuarded(wxGetTopLevelParent(this), [&] { showDialog(); }); });
    dropDown->clicked.connect(this, &GaugeFontSelector::onDropDownButton);
    size->valueChanged.connect(this, [this](int64_t value) {
        // `setFont` and `setMultiple` set `isFilling` while they fill the box, so their own
        // changes aren't taken for the user's.
        if (!isFilling) choose([value](GaugeFont& font) { resize(font, value); });
    });
    // With several fonts, the box shows no number, so each font is stepped from its own size.
    size->stepped.connect(this, [this](int direction) {
        if (isMultiple) choose([direction](GaugeFont& font) { resize(font, font.size + direction); });
    });
    for (const auto& [toggle, bit] :
         {std::pair(bold, GaugeFont::Bold), std::pair(italic, GaugeFont::Italic)}) {
        toggle->keyChanged.connect(this, [this, bit](int key) {
            choose([bit, key](GaugeFont& font) {
                // Tested inside the edit, because the edit may also run on other selected fonts.
                // Embedded fonts, and fonts that have the wanted style already, keep their cell.
                if (font.embedded || font.has(bit) == bool(key)) return;
                font.set(bit, key);
                font.resetCell();
            });
        });
    }
}

void GaugeFontSelector::layOut(bool isCell) {
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_WINDOW));
    bold->setToggleIcons("format-bold");
    italic->setToggleIcons("format-italic");
    quor::AssignHelpId("GaugeFontSelector/fontFace", face);
    quor::AssignHelpId("GaugeFontSelector/bold", bold);
    quor::AssignHelpId("GaugeFontSelector/italic", italic);
    quor::AssignHelpId("GaugeFontSelector/pickerButton", picker);
    quor::AssignHelpId("GaugeFontSelector/dropDownButton", dropDown);
    quor::AssignHelpId("GaugeFontSelector/fontSize", size);

    const int height = qwx::guiFontLineHeight() + 4;
    face->SetMinSize({3 * height, height});
    picker->SetMinSize({height, height});
    dropDown->SetMinSize({height, height});
    size->SetMinSize({GetTextExtent(L"8888888").x, height});
    auto row = qwx::SizerChain::horizontal(0);
    if (isCell) row.add(face, 1, wxEXPAND);
    for (wxWindow* const button : std::initializer_list<wxWindow*>{bold, italic, picker, dropDown})
        row.add(button, 0, wxALIGN_CENTRE_VERTICAL);
    row.add(size, isCell ? 0 : 1, wxEXPAND);
    // In a form, the face has a row of its own: most names need more room than the buttons would leave.
    SetSizerAndFit(isCell
                       ? row.build()
                       : qwx::SizerChain::vertical(0).add(face, 0, wxEXPAND).add(row, 0, wxEXPAND).build());
}

void GaugeFontSelector::connectFaceBox() {
    GaugeFontFacesModel& faces = GaugeFontFacesModel::instance();
    suggestions.setModel(&faces);
    suggestions.setCellRenderer(new qwx::ModelTraitsRenderer(faces));
    suggestions.matches = [&faces](const quor::String& typed, const quor::ModelIndex& index) {
        // Compares only as many letters as were typed and ignores case, so "ari" suggests "Arial".
        return faces.rows().at(index.row()).Left(typed.length()).IsSameAs(typed, false);
    };
    suggestions.accepted.connect(
        this, [this, &faces](const quor::ModelIndex& index) { chooseFace(faces.rows().at(index.row())); });
    face->edited.connect(
        this, [this](const quor::String& typed) { suggestions.showSuggestions(typed, GetScreenRect()); });
    face->focusLost.connect(this, [this] { suggestions.close(); });
    face->committed.connect(this, [this, &faces](const quor::String& typed) {
        const quor::String name = quor::String::fromTrimmed(typed);
        const auto find = [&] {
            return std::ranges::find_if(faces.rows(),
                                        [&](const quor::String& each) { return each.IsSameAs(name, false); });
        };
        // The name may belong to a font that was installed after the list was read, so the list is
        // read again once. The search is then repeated, as `refresh` replaces the rows that the
        // first result pointed into.
        if (find() == faces.rows().end()) faces.refresh();
        const auto named = find();
        if (named == faces.rows().end()) {
            // `setFont` clears `isMultiple`, so the state is noted first and restored after the
            // old face is shown again.
            const bool wasMultiple = isMultiple;
            setFont(current);
            if (wasMultiple) setMultiple();
            qwx::noteUnreadText(*face, typed,
                                quor::translate("There is no font \"%0\" on this PC.").arg(name));
        } else if (isMultiple || *named != current.shownName()) {
            // Passes a copy, because `named` points into the rows, which a later `refresh`
            // replaces.
            chooseFace(quor::String(*named));
        } else {
            // The name is the current one, perhaps in other case or with spaces around it. Typing
            // " arial" shows "Arial" again without emitting an edit.
            setFont(current);
        }
    });
    face->Bind(wxEVT_KEY_DOWN, &qwx::AutoCompleteHandler::onKeyDown, &suggestions);
    face->Bind(wxEVT_MOUSEWHEEL, &qwx::AutoCompleteHandler::onMouseWheel, &suggestions);
}

bool GaugeFontSelector::setFont(const GaugeFont& font) {
    size->Enable(font.isValid());
    for (wxWindow* const toggle : {bold, italic})
        toggle->Enable(font.isValid() && !font.embedded); // a vector font has the style of its face
    // An invalid font only disables the controls; `current` and the shown values stay as they
    // were.
    if (!font.isValid()) return false;
    const quor::ValueScope filling(isFilling, true);
    isMultiple = false;
    current = font;
    face->setText(current.shownName());
    size->setValue(current.size);
    // Reads the size back, so that `current` agrees with the box even if the box has adapted the
    // number to its range.
    current.size = uint16_t(size->value());
    bold->selectByKey(!current.embedded && current.has(GaugeFont::Bold));
    italic->selectByKey(!current.embedded && current.has(GaugeFont::Italic));
    return true;
}

void GaugeFontSelector::setMultiple() {
    const quor::ValueScope filling(isFilling, true);
    isMultiple = true;
    size->setMultiple();
    face->setMultiple();
}

// With one font, `setFont` stores and shows the result before `edited` is emitted, so receivers
// already get the new `font()`. With several, the copy only serves to test the edit, and neither
// `current` nor the controls change here.
void GaugeFontSelector::choose(const Edit& edit) {
    GaugeFont font = current;
    edit(font);
    if (isMultiple ? font.isValid() : setFont(font)) edited.emit(edit);
}

void GaugeFontSelector::chooseFace(const quor::String& name) {
    // The shown size is read now, not when the edit runs on other fonts. If the box holds 14, a
    // font of size 0 gets 14, while one of size 20 keeps 20.
    choose([name, shownSize = uint16_t(size->value())](GaugeFont& font) {
        font.setBitmapFace(name);
        font.resetCell();
        if (font.size == 0) font.size = shownSize;
    });
}

void GaugeFontSelector::showDialog() {
    // The dialog runs its own event loop, in which this selector may be destroyed. No member may
    // be used afterwards before `isAlive` is checked.
    const quor::Guard self(this);
    GaugeFontDialog dialog(this, title, isMultiple ? GaugeFont() : current, setup.lock());
    // This edit replaces the whole font, so all selected fonts become equal, unlike after an edit
    // of the size or style.
    if (dialog.ShowModal() == wxID_OK && self.isAlive())
        choose([chosen = dialog.font()](GaugeFont& font) { font = chosen; });
}

void GaugeFontSelector::onDropDownButton() {
    GaugeFontModel fontsInUse;
    if (const auto open = setup.lock()) fontsInUse.rebuild(*open);
    std::optional<GaugeFont> chosen;
    qwx::MenuPopup menu;
    // The menu only records the choice. It is applied after `PopupMenu` has returned and the
    // selector is known to be alive.
    fontsInUse.buildMenu(menu, [&](const GaugeFont& font) { chosen = font; });
    const quor::Guard self(this);
    dropDown->PopupMenu(&menu, 0, dropDown->GetSize().y - 1);
    if (!chosen || !self.isAlive()) return;
    choose([&chosen](GaugeFont& font) {
        // The menu's fonts have their anti-aliasing reset to the default, so each edited font
        // keeps its own setting.
        const quor::YesNoDefault enableAA = font.enableAA;
        font = *chosen;
        font.enableAA = enableAA;
    });
}
