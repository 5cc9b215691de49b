/*
 * Lets the user choose a bitmap or vector font and previews it. A control that changes the font
 * goes through `edit`, which changes a copy of the current font and hands it to `setFont`; that
 * stores it, refills the controls and redraws the preview. While controls are filled, `isFilling`
 * stops their events from coming back as edits. Pictures of bitmap fonts are requested and
 * delivered through a callback, whereas vector fonts are drawn directly. The last font of each
 * kind is remembered for switching back, and `accept` closes the dialog only with a usable font.
 */
#include "graphics/fonts/gauge_font_dialog.h"

#include <algorithm>

#include <wx/dnd.h>
#include <wx/wupdlock.h>

#include "framework/base/byte_size.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/font_file.h"
#include "graphics/fonts/gauge_font_faces_model.h"
#include "graphics/fonts/gauge_font_model.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/bitmap_toggle_button.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/run_with_progress.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/data_bound_combo_box.h"
#include "widgets/inputs/drag_value_controller.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/zoom_controls.h"
#include "widgets/inputs/zoomed_bitmap_view.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter_layout.h"
#include "widgets/properties/choice_policies.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::translate;
using qwx::SizerChain;

namespace {

/// The size that is shown for a font without a size.
constexpr uint16_t defaultFontSize = 14;

} // namespace

// Ties a spin box to one member of a font. The lambdas capture nothing, so they convert to plain
// function pointers, and comparing `read` with that of `size()` tells whether a box edits the
// size.
struct GaugeFontDialog::NumberField {
    int minimum;
    int maximum;
    int start;
    int (*read)(const GaugeFont& font);
    void (*write)(GaugeFont& font, int value);

    /// The spin box shows `sign` * `member`.
    template <auto member, int sign = 1>
    static constexpr NumberField of(int minimum, int maximum, int start = 0) {
        // For offsets the sign is -1: an offset of -3 shows as 3, the number of pixels that the
        // glyphs move left or up, and typing 3 stores -3 again.
        return {minimum, maximum, start, [](const GaugeFont& font) { return sign * font.*member; },
                [](GaugeFont& font, int value) {
                    font.*member = static_cast<std::remove_reference_t<decltype(font.*member)>>(sign * value);
                }};
    }
    // Each range fits the member's type, so the cast in `write` loses nothing: 999 in 16 bits,
    // -1000 to 1000 in signed 16 bits, 0 to 255 in 8 bits.
    static constexpr NumberField size() { return of<&GaugeFont::size>(2, 999, defaultFontSize); }
    static constexpr NumberField offsetX() { return of<&GaugeFont::offsetX, -1>(-1000, 1000); }
    static constexpr NumberField offsetY() { return of<&GaugeFont::offsetY, -1>(-1000, 1000); }
    static constexpr NumberField cropX() { return of<&GaugeFont::cropX>(0, 1000); }
    static constexpr NumberField cropY() { return of<&GaugeFont::cropY>(0, 1000); }
    static constexpr NumberField threshold() { return of<&GaugeFont::grayThreshold>(0, 255); }
};

namespace {

/// Returns a change that also resets the font's cell, as the old cell could cut off the new letters.
template <class Change>
auto withFreshCells(Change change) {
    return [change = std::move(change)](GaugeFont& font) {
        // Compares with `==`, which covers every member, so a change without effect keeps the
        // cell. Choosing the same size again, for example, leaves the crops alone.
        const GaugeFont before = font;
        change(font);
        if (font != before) font.resetCell();
    };
}

/// Refuses a drop without any font, unlike a `qwx::PathDropTarget`.
class GaugeFontDialogFileDropTarget final : public wxFileDropTarget {
  public:
    explicit GaugeFontDialogFileDropTarget(GaugeFontDialog& dialog) : dialog(dialog) {}

    wxDragResult OnDragOver(wxCoord, wxCoord, wxDragResult) override { return wxDragLink; }
    bool OnDropFiles(wxCoord, wxCoord, const wxArrayString& paths) override {
        // A false result refuses the drop. The fonts themselves are added after this has returned.
        return dialog.onDropFontFiles({paths.begin(), paths.end()});
    }

  private:
    GaugeFontDialog& dialog;
};

template <class Window>
Window* fontControl(const std::string& key, Window* window) {
    quor::AssignHelpId("GaugeFontDialog/" + key, window);
    return window;
}

qwx::BitmapToggleButton* createStyleToggle(wxWindow* parent, const std::string& style) {
    auto* const toggle = new qwx::BitmapToggleButton(parent);
    toggle->setToggleIcons("format-" + style);
    return fontControl(style, toggle);
}

void selectFaceRow(qwx::AbstractModelGrid& grid, std::optional<int> row) {
    if (!row) return grid.clearSelection();
    const quor::ModelIndex index(*row, 0);
    if (grid.modelSelection().first().row() != *row) grid.setModelSelection(quor::ModelSelection(index));
    grid.ensureSourceIndexVisible(index);
}

quor::String fontMemoryText(const SetupItemAdaptor& face) {
    const SetupItemAdaptor file = face.getParent();
    quor::String name = file.getString(VID_FILE_NAME);
    // Takes the first name that isn't empty: the file's name, the family of the face, then the
    // name of the embedded item. The size is that of the whole file, which its faces share.
    if (name.empty()) name = face.getString(VID_FONT_FAMILY);
    if (name.empty()) name = file.getString(VID_FONT);
    return name + L": " + quor::formatByteSize(file.getValueOr<uint32_t>(VID_DATA_SIZE, 0));
}

bool confirmFontLicence(const FontNames& names, wxWindow* parent) {
    const quor::String question =
        translate(
            "Confirm License\n\nConfirm you have the license rights to embed this font:\n\n"
            "ID: %0\nName: %1\nFamily: %2\nSub-Family: %3\nCopyright: %4\nTrademark: %5\n")
            .arg(names.uniqueIdentifier)
            .arg(names.fullName)
            .arg(names.family)
            .arg(names.subfamily)
            .arg(names.copyright)
            .arg(names.trademark);
    // The question defaults to No, so pressing Enter doesn't confirm the rights.
    return AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, parent) == wxID_YES;
}

} // namespace

// Builds the controls first, then fills them, and connects them last. `isBuilt` turns true only
// after the first `setFont`, which lets the font that was passed in keep values that the boxes
// can't show. The setup may be null; then vector fonts are offered, but there are no embedded
// faces to choose.
GaugeFontDialog::GaugeFontDialog(wxWindow* parent, const quor::String& title, const GaugeFont& font,
                                 std::shared_ptr<Setup> editedSetup)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "GaugeFontDialog"),
      setup(std::move(editedSetup)),
      supportsVector(!setup || setup->getDisplayType().may_support_vector_fonts),
      preview(setup.get(), setup.get()),
      bitmapPreviews(
          [bitmaps = std::make_shared<FontPreview>(setup.get())](const PreviewRequest& request, const auto&) {
              // This FontPreview lives as long as the function that holds it and serves one
              // request after the other. If just the options differ, `setFont` returns early and
              // the finished table is drawn again. It gets no embedded fonts, since vector fonts
              // are drawn by `preview`.
              bitmaps->setFont(request.first);
              return std::make_shared<const ShownFont>(
                  bitmaps->picture(request.second), bitmaps->uncompressedSize(), bitmaps->compressedSize());
          },
          [this](const std::shared_ptr<const ShownFont>& shown) {
              if (shown) showBitmapPreview(*shown);
          },
          BitmapPreviews::Order::OneByOne) {
    refreshFaces();
    auto choices = SizerChain::vertical();
    choices.add(createKindSection(), 0, wxEXPAND);
    createBitmapPanel();
    createVectorPanel();
    choices.add(bitmapPanel, 1, wxEXPAND).add(vectorPanel, 1, wxEXPAND);
    auto* const splitter = new qwx::SplitterLayout(this);
    wxSizer* const left = choices.build();
    wxSizer* const right = createPreviewSection().build();
    splitter->setPanes(left, right, qwx::SplitDirection::SideBySide);
    splitter->setPaneSizes(300, -1);
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1)
        .add(fontControl("ok", qwx::createOkButton(this)))
        .add(fontControl("cancel", qwx::createCancelButton(this)));
    auto content = SizerChain::vertical();
    content.add(splitter, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    // `current` is still the default bitmap font here, so this hides the vector panel before the
    // widths are measured.
    showKind();
    // With a large font of the desktop, the panes need more than the usual width.
    const int width = std::max(600, left->GetMinSize().x + right->GetMinSize().x + 6 * qwx::defaultBorder());
    setContent(content, {width, 500}, "GaugeFontDialog/geometry",
               {splitter->stateSetting("GaugeFontDialog/previewSplitter"),
                qwx::CheckBoxSetting(emulateDisplay, "GaugeFontDialog/emulateDisplay")});
    setFont(font);
    connectControls();
    isBuilt = true;
    // The lists can only scroll once they have their sizes.
    qwx::App::postToMainThread(this, [this] {
        for (auto* const grid : {bitmapGrid, vectorGrid})
            grid->ensureSourceSelectionVisible(grid->modelSelection());
    });
}

// ---- Controls

SizerChain GaugeFontDialog::createKindSection() {
    auto* const divider = fontControl("fontTypeDiv", new qwx::LabelDivider(this));
    bitmapKind = fontControl("fontTypeBitmap", new qwx::RadioButton(this, {}, wxRB_GROUP));
    vectorKind = fontControl("fontTypeVector", new qwx::RadioButton(this));
    auto* const existing = fontControl("existingFonts", new qwx::Button(this, FindThemedPng("drop-down")));
    existing->clicked.connect(this, [this, existing] { onExistingFontsClicked(*existing); });
    // Without vector fonts there is no kind to choose, so the whole row is hidden.
    for (wxWindow* const window : std::initializer_list<wxWindow*>{divider, bitmapKind, vectorKind, existing})
        window->Show(supportsVector);

    auto row = SizerChain::horizontal();
    row.add(bitmapKind, 0, wxALIGN_CENTRE_VERTICAL).add(vectorKind, 0, wxALIGN_CENTRE_VERTICAL);
    row.addSpacer(0, 1).add(existing);
    auto section = SizerChain::vertical();
    section.add(divider, 0, wxEXPAND).add(row, 0, wxEXPAND);
    return section;
}

void GaugeFontDialog::createBitmapPanel() {
    // `addNumberBox` compares its parent with `bitmapPanel`, so the member has to be set before
    // the boxes are added.
    auto* const panel = bitmapPanel = new qwx::Panel(this);
    bitmapGrid = createFacesGrid(panel, "facesGrid", GaugeFontFacesModel::instance());
    auto style = SizerChain::horizontal();
    addNumberBox(style, panel, "fontSize", NumberField::size());
    bold = createStyleToggle(panel, "bold");
    italic = createStyleToggle(panel, "italic");
    style.add(bold, 0, wxALIGN_CENTRE_VERTICAL).add(italic, 0, wxALIGN_CENTRE_VERTICAL);

    auto cell = SizerChain::flex(0, 5);
    addNumberBox(cell, panel, "offsetX", NumberField::offsetX());
    addNumberBox(cell, panel, "offsetY", NumberField::offsetY());
    cell.addSpacer(0);
    addNumberBox(cell, panel, "cropX", NumberField::cropX());
    addNumberBox(cell, panel, "cropY", NumberField::cropY());
    auto* const optimize = fontControl("optimizeCrop", new qwx::Button(panel));
    optimize->clicked.connect(this, [this] { runGuarded(this, [&] { optimizeCell(); }); });
    cell.add(optimize);
    uncompressedSize =
        fontControl("uncompressedSize", new qwx::Label(panel, translate("Uncompressed: ?     ")));
    compressedSize = fontControl("compressedSize", new qwx::Label(panel, translate("Compressed: ?     ")));
    for (qwx::Label* const label : {uncompressedSize, compressedSize}) // reserves room for the sizes in bytes
        label->SetMinSize({GetTextExtent(label->GetLabel() + wxS("888 KiB")).x, wxDefaultCoord});

    auto threshold = SizerChain::horizontal();
    addNumberBox(threshold, panel, "monochromeThreshold", NumberField::threshold());
    legacyMapping = fontControl("useLegacyFontMapping", new qwx::CheckBox(panel));
    clearType = fontControl("useClearType", new qwx::CheckBox(panel));

    panel->SetSizer(
        SizerChain::vertical()
            .add(fontControl("fontDiv", new qwx::LabelDivider(panel)), 0, wxEXPAND)
            .add(bitmapGrid, 1, wxEXPAND)
            .add(style)
            .add(fontControl("cropOptions", new qwx::LabelDivider(panel)), 0, wxEXPAND)
            .add(cell)
            .add(SizerChain::horizontal().add(uncompressedSize, 1).add(compressedSize, 1), 0, wxEXPAND)
            .add(fontControl("renderingOptions", new qwx::LabelDivider(panel)), 0, wxEXPAND)
            .add(threshold)
            .add(SizerChain::horizontal().add(legacyMapping).add(clearType))
            .build());
}

void GaugeFontDialog::createVectorPanel() {
    auto* const panel = vectorPanel = new qwx::Panel(this);
    auto* const add = fontControl("vectorFaceAdd", new qwx::Button(panel, FindThemedPng("folder-open")));
    auto* const erase = fontControl("vectorFaceDelete", new qwx::Button(panel, FindThemedPng("delete")));
    add->clicked.connect(this, [this] { runGuarded(this, [&] { chooseFontFile(); }); });
    erase->clicked.connect(this, [this] { runGuarded(this, [&] { eraseSelectedFile(); }); });
    vectorGrid = createFacesGrid(panel, "vectorFacesGrid", embeddedFaces);
    vectorGrid->viewport().SetDropTarget(new GaugeFontDialogFileDropTarget(*this));

    auto size = SizerChain::horizontal();
    addNumberBox(size, panel, "vectorFontSize", NumberField::size());
    auto offsets = SizerChain::horizontal();
    addNumberBox(offsets, panel, "vectorOffsetX", NumberField::offsetX());
    addNumberBox(offsets, panel, "vectorOffsetY", NumberField::offsetY());
    memorySize = fontControl("vectorFontMemorySize",
                             new qwx::Label(panel, translate("Memory Usage: ?     "), wxST_ELLIPSIZE_MIDDLE));
    antialiasing = fontControl("vectorEnableAA", new qwx::EnumComboBox<quor::YesNoDefault>(panel));
    auto smoothing = SizerChain::horizontal();
    smoothing.add(fontControl("vectorEnableAALabel", new qwx::Label(panel)), 0, wxALIGN_CENTRE_VERTICAL)
        .add(antialiasing, 1);

    panel->SetSizer(SizerChain::vertical()
                        .add(fontControl("vectorFontDiv", new qwx::LabelDivider(panel)), 0, wxEXPAND)
                        .add(SizerChain::horizontal().add(add).add(erase))
                        .add(vectorGrid, 1, wxEXPAND)
                        .add(size)
                        .add(fontControl("vectorOffsetOptions", new qwx::LabelDivider(panel)), 0, wxEXPAND)
                        .add(offsets)
                        .add(memorySize, 0, wxEXPAND)
                        .add(smoothing, 0, wxEXPAND)
                        .build());
}

SizerChain GaugeFontDialog::createPreviewSection() {
    emulateDisplay = fontControl("emulateDisplay", new qwx::CheckBox(this));
    emulateDisplay->SetValue(true);
    showFontTable = fontControl("showFontTable", new qwx::CheckBox(this));
    view = fontControl("preview", new qwx::ZoomedBitmapView(this));
    auto* const zoom = new qwx::ZoomControls(this);
    view->setControls(*zoom);
    auto section = SizerChain::vertical();
    section.add(new qwx::LabelDivider(this, translate("Preview")), 0, wxEXPAND)
        .add(SizerChain::horizontal().add(emulateDisplay).add(showFontTable))
        .add(view, 1, wxEXPAND)
        .add(zoom, 0, wxEXPAND);
    return section;
}

qwx::AbstractModelGrid* GaugeFontDialog::createFacesGrid(wxWindow* parent, const char* key,
                                                         FontFacesModel& faces) {
    auto* const grid = fontControl(key, new qwx::ModelGridAuto(parent, wxBORDER_THEME));
    const int rowHeight = qwx::guiFontLineHeight() + 8;
    grid->setCellRenderer(new qwx::ModelTraitsRenderer(faces));
    // Shows the sorted view. Selections still count in rows of the model below it, which is why
    // the handlers can index its faces directly.
    grid->setModel(&faces.sorted());
    grid->setDeleteKeyEnabled(false);
    grid->setRowHeight(rowHeight);
    grid->SetMinSize({-1, 5 * rowHeight});
    return grid;
}

void GaugeFontDialog::addNumberBox(SizerChain& row, wxWindow* parent, const std::string& key,
                                   const NumberField& field) {
    auto* const label = fontControl(key + "Label", new qwx::Label(parent));
    auto* const box = fontControl(key, new qwx::SpinBox(parent, field.minimum, field.maximum, field.start));
    box->SetMinSize({GetTextExtent(L"888888888").x, -1});
    qwx::DragValueController::create(label, box);
    row.add(label, 0, wxALIGN_CENTRE_VERTICAL).add(box, 0, wxALIGN_CENTRE_VERTICAL);
    numbers.push_back({box, parent != bitmapPanel, field.read, field.write});
}

void GaugeFontDialog::connectControls() {
    for (const NumberBox& number : numbers) {
        number.box->valueChanged.connect(this, [this, number](int64_t value) {
            // Both panels have a size box and offset boxes, and those of the hidden panel must not
            // change the font.
            if (number.isVector != current.embedded) return;
            const auto write = [&](GaugeFont& font) { number.write(font, int(value)); };
            // A new size changes the glyphs and so drops the old cell. Offsets and crops are
            // written as they are, because a reset would wipe the very value just entered.
            number.read == NumberField::size().read ? edit(withFreshCells(write)) : edit(write);
        });
    }
    bitmapKind->clicked.connect(this, [this] {
        // Clicking the kind that is already chosen must not convert the font again.
        if (current.embedded) edit([&](GaugeFont& font) { font = asBitmapFont(); });
    });
    vectorKind->clicked.connect(this, [this] {
        if (!current.embedded) edit([&](GaugeFont& font) { font = asVectorFont(); });
    });
    bitmapGrid->selectionChanged.connect(this, [this](const quor::ModelSelection& selection) {
        // Clearing the selection, as for a face that isn't installed, must not change the font.
        if (current.embedded || selection.isEmpty()) return;
        const auto& faces = GaugeFontFacesModel::instance().rows();
        edit(withFreshCells([&](GaugeFont& font) { font.setBitmapFace(faces.at(selection.first().row())); }));
    });
    bitmapGrid->activated.connect(this, [this](const quor::ModelIndex&) { accept(); });
    vectorGrid->selectionChanged.connect(this, [this](const quor::ModelSelection& selection) {
        // A selection without a face gives an adaptor without an item, which is ignored below.
        const SetupItemAdaptor face = embeddedFaces.faceAt(selection.first().row());
        if (current.embedded && face.storeItem()) edit([&](GaugeFont& font) { font.setEmbeddedFace(face); });
    });
    for (const auto& [toggle, bit] : {std::pair(bold, GaugeFont::Bold), std::pair(italic, GaugeFont::Italic)})
        toggle->keyChanged.connect(this, [this, bit](int key) {
            edit(withFreshCells([&](GaugeFont& font) { font.set(bit, key); }));
        });
    legacyMapping->clicked.connect(this, [this](bool on) {
        edit(withFreshCells([&](GaugeFont& font) { font.useLegacyFontMapping = on; }));
    });
    clearType->clicked.connect(this,
                               [this](bool on) { edit([&](GaugeFont& font) { font.useClearType = on; }); });
    antialiasing->valueChanged.connect(
        this, [this](quor::YesNoDefault choice) { edit([&](GaugeFont& font) { font.enableAA = choice; }); });
    // These two options change the picture and not the font, so they skip `edit`.
    for (auto* const option : {emulateDisplay, showFontTable})
        option->clicked.connect(this, [this](bool) { runGuarded(this, [&] { updatePreview(); }); });
}

// ---- Showing the font

void GaugeFontDialog::edit(const std::function<void(GaugeFont&)>& change) {
    // `setFont` fills the controls, and their events end up here. Without this check they would
    // start another round of edits.
    if (isFilling) return;
    runGuarded(this, [&] {
        // Works on a copy, so `current` stays as it was if `change` throws, and `setFont` can
        // still compare the old kind with the new one.
        GaugeFont font = current;
        change(font);
        // The first edit gives a font without a size the 14 that a fresh size box shows.
        if (font.size == 0) font.size = defaultFontSize;
        setFont(font);
    });
}

// Makes a font the current one and brings the controls in line with it. The steps depend on each
// other: the old font is saved under its kind before it is overwritten, and `showKind` reads the
// new `current`. `showNumbers` may still adjust the font to the boxes' ranges, so the preview
// comes last.
void GaugeFontDialog::setFont(GaugeFont font) {
    // If the setup's display can't show vector fonts, the font becomes a bitmap font with the name
    // of the same face.
    if (font.embedded && !supportsVector) font.setBitmapFace(faceNameFor(font));
    const quor::ValueScope filling(isFilling, true);
    const bool switchesKind = font.embedded != current.embedded;
    if (switchesKind) (current.embedded ? lastVector : lastBitmap) = current;
    current = std::move(font);
    if (switchesKind) showKind();
    showNumbers();
    if (current.embedded)
        showVectorFont();
    else
        showBitmapFont();
    updatePreview();
}

void GaugeFontDialog::showKind() {
    const wxWindowUpdateLocker frozen(this);
    (current.embedded ? vectorKind : bitmapKind)->SetValue(true);
    for (wxWindow* const window :
         std::initializer_list<wxWindow*>{bitmapPanel, emulateDisplay, showFontTable})
        window->Show(!current.embedded);
    vectorPanel->Show(current.embedded);
    Layout();
}

void GaugeFontDialog::showNumbers() {
    for (const NumberBox& number : numbers) {
        // A size of 0 is below the box's range. Skipping it keeps the box from forcing its minimum
        // of 2 on a font without a size.
        const bool isMissingSize = number.read == NumberField::size().read && current.size == 0;
        if (number.isVector != current.embedded || isMissingSize) continue;
        // Example: a font opened with size 1200 leaves 999 in the box but keeps 1200, and later
        // calls keep it too because the box no longer changes. A font chosen later with size 1200,
        // while the box shows 14, is set to 999.
        const int64_t before = number.box->value();
        number.box->setValue(number.read(current));
        // The font that the dialog opens with keeps values beyond the boxes' ranges.
        if (isBuilt && number.box->value() != before) number.write(current, int(number.box->value()));
    }
}

void GaugeFontDialog::showBitmapFont() {
    selectFaceRow(*bitmapGrid, GaugeFontFacesModel::instance().findRow(current.name));
    bold->selectByKey(current.has(GaugeFont::Bold));
    italic->selectByKey(current.has(GaugeFont::Italic));
    legacyMapping->SetValue(current.useLegacyFontMapping);
    clearType->SetValue(current.useClearType);
}

void GaugeFontDialog::showVectorFont() {
    selectFaceRow(*vectorGrid, embeddedFaces.findFaceRow(current));
    const SetupItemAdaptor face = embeddedFaces.findFace(current);
    // An ampersand in a file name would otherwise be taken as the mark of a shortcut letter.
    memorySize->SetLabel(face && current.size ? wxControl::EscapeMnemonics(fontMemoryText(face))
                                              : wxString(L" "));
    antialiasing->selectValue(current.enableAA);
}

void GaugeFontDialog::updatePreview() {
    const FontPreview::Options options{.emulatesDisplay = emulateDisplay->GetValue(),
                                       .showsFontTable = showFontTable->GetValue(),
                                       .background = qwx::toColourRgba(GetBackgroundColour()),
                                       .text = qwx::toColourRgba(view->GetForegroundColour())};
    // The picture of a bitmap font comes back through `showBitmapPreview`. A vector font, or a
    // font that isn't valid, is drawn right here, and the latter gives a plain square in the
    // background colour.
    if (!current.embedded && current.isValid()) return bitmapPreviews.request({current, options});
    preview.setFont(current);
    view->setBitmap(preview.picture(options));
}

void GaugeFontDialog::showBitmapPreview(const ShownFont& shown) {
    // The result may belong to a request made before the user changed to a vector font, and
    // showing it would replace the newer preview.
    if (current.embedded) return;
    uncompressedSize->SetLabel(
        translate("Uncompressed: %0").arg(quor::formatByteSize(shown.uncompressedSize)));
    compressedSize->SetLabel(translate("Compressed: %0").arg(quor::formatByteSize(shown.compressedSize)));
    bitmapPanel->Layout();
    view->setBitmap(shown.picture);
}

void GaugeFontDialog::optimizeCell() {
    // Measures with its own FontPreview and on a copy of the font, so neither `preview` nor
    // `current` is touched while the work runs.
    FontPreview measuring(setup.get());
    GaugeFont font = current;
    // The dialog may be destroyed while the progress is shown, so the result is applied only after
    // `self` has confirmed that it still exists.
    const quor::Guard self(this);
    const bool isDone = runWithProgress(this, translate("Measuring"),
                                        [&](quor::WorkProgress&) { font = measuring.optimized(font); });
    // Uses a plain `edit`, as `withFreshCells` would reset the crops that were just measured.
    if (isDone && self.isAlive()) edit([&](GaugeFont& edited) { edited = font; });
}

// ---- From one kind to the other

quor::String GaugeFontDialog::faceNameFor(const GaugeFont& font) const {
    const SetupItemAdaptor face = font.embedded ? embeddedFaces.findFace(font) : SetupItemAdaptor();
    return face ? face.getString(VID_FONT_WINDOWS_NAME) : font.shownName();
}

// Looks for an installed face with the vector font's name. If there is one, size, style and
// offsets carry over; if not, the last bitmap font returns, or else Arial in the current size.
GaugeFont GaugeFontDialog::asBitmapFont() const {
    const quor::String face = faceNameFor(current);
    if (!GaugeFontFacesModel::instance().findRow(face))
        return lastBitmap.isValid() ? lastBitmap : GaugeFont("Arial", current.size);
    GaugeFont font = current;
    font.setBitmapFace(face);
    font.useLegacyFontMapping = false; // so that the size measures the em, as for vector fonts
    return font;
}

// Starts from a fresh font, so crops and other bitmap options aren't taken over. If an embedded
// face matches, size, offsets and smoothing carry over from the current font. Failing that, the
// choice falls to the last vector font, then to the first embedded face.
GaugeFont GaugeFontDialog::asVectorFont() const {
    GaugeFont font({}, current.size);
    if (const SetupItemAdaptor face = embeddedFaces.findFace(current)) {
        font.setEmbeddedFace(face);
        font.offsetX = current.offsetX;
        font.offsetY = current.offsetY;
        font.enableAA = current.enableAA;
        return font;
    }
    if (lastVector.isValid()) return lastVector;
    const SetupItemAdaptor first = embeddedFaces.faceAt(0);
    // With nothing embedded the font stays without a name, so `accept` refuses it until a face is
    // chosen.
    if (first)
        font.setEmbeddedFace(first);
    else
        font.setEmptyEmbedded();
    return font;
}

// ---- Commands

void GaugeFontDialog::onExistingFontsClicked(wxWindow& button) {
    if (!setup) return;
    GaugeFontModel fontsInUse;
    fontsInUse.rebuild(*setup);
    qwx::MenuPopup menu;
    fontsInUse.buildMenu(menu,
                         [this](const GaugeFont& chosen) { edit([&](GaugeFont& font) { font = chosen; }); });
    // `PopupMenu` returns once the menu is closed, so the menu and the model can live on the
    // stack.
    button.PopupMenu(&menu, 0, button.GetSize().y - 1);
}

void GaugeFontDialog::chooseFontFile() {
    qwx::FileDialogOptions options{.message = translate("Select Font File"),
                                   .directory = quor::getLastFolder("fonts", {}),
                                   .wildcard = translate("Font Files (*.ttf;*.otf)|*.ttf;*.otf"),
                                   .style = wxFD_OPEN | wxFD_FILE_MUST_EXIST};
    if (!options.show(this)) return;
    quor::setLastFolder("fonts", quor::parentPath(options.path));
    addFontFile(options.path);
}

bool GaugeFontDialog::onDropFontFiles(const std::vector<quor::String>& paths) {
    std::vector<quor::String> fonts;
    std::ranges::copy_if(paths, std::back_inserter(fonts), FontFile::hasFontExtension);
    if (fonts.empty()) return false;
    // Adds all files in one call, as a second call would run while the first question is open.
    qwx::App::postToMainThread(this, [this, fonts] {
        // Each file may open a question, and the dialog can end meanwhile, so this is checked
        // again before each file.
        for (const quor::String& path : fonts)
            if (!hasEnded()) runGuarded(this, [&] { addFontFile(path); });
    });
    return true;
}

// Nothing is embedded until the names could be read and the user has confirmed the licence, so
// leaving early keeps the setup as it was.
void GaugeFontDialog::addFontFile(const quor::String& path) {
    if (!setup) return;
    const std::optional<FontFile> file = FontFile::open(path);
    const std::optional<FontNames> names = file ? file->names() : std::nullopt;
    if (!names) return showErrorMessageBox(translate("Failed to read font information"), this);
    if (!confirmFontLicence(*names, this)) return;
    const SetupItemAdaptor item = embedFont(*setup, path);
    // `edit` ends in `showVectorFont`, which looks the face up in `embeddedFaces`, so the new face
    // must be listed there first.
    refreshFaces();
    edit([&](GaugeFont& font) { font.setEmbeddedFace(item.getItem(TID_GROUP, 0)); });
}

void GaugeFontDialog::eraseSelectedFile() {
    const SetupItemAdaptor face = embeddedFaces.faceAt(vectorGrid->modelSelection().first().row());
    if (!current.embedded || !face.storeItem()) return;
    // The listed faces come from `setup` alone, so a found face means that `setup` isn't null.
    eraseFont(*setup, face.getParent().getString(VID_FONT));
    refreshFaces();
    setFont(current); // removes the preview
}

// Replacing the models can change the selections, and `isFilling` keeps such events from editing
// the font. Without a setup the vector list becomes empty, while the installed faces are refreshed
// in any case.
void GaugeFontDialog::refreshFaces() {
    const quor::ValueScope filling(isFilling, true);
    std::vector<SetupItemAdaptor> faces;
    for (const SetupItemAdaptor& file : setup ? embeddedFontItems(*setup) : std::vector<SetupItemAdaptor>())
        for (const SetupItemAdaptor face : file.childRange(TID_GROUP)) faces.push_back(face);
    embeddedFaces.setFaces(std::move(faces));
    GaugeFontFacesModel::instance().refresh();
}

void GaugeFontDialog::accept() {
    // Text that was typed but not yet taken over reaches `current` through the boxes' events. This
    // has to come before the checks below, or they would judge the font without the last input.
    for (const NumberBox& number : numbers) number.box->commitText();
    // An embedded font whose file was deleted still has a name and a size, so `isValid` alone
    // would let it pass. Without a setup there is nothing to look it up in.
    const bool lacksFile = setup && current.embedded && !embeddedFaces.findFace(current);
    if (current.isValid() && !lacksFile) return endDialog(wxID_OK);
    showAppMessageBox(translate("Invalid Font\n\nA valid font must be selected"), wxOK, this);
}
