/*
 * Asks how a picture should be rescaled to a given size, shows a live preview, and then makes the
 * final picture. Each change of an option ends in update, which sends a snapshot of all options to
 * the preview worker; its results come back through showPreview. askRescaledPicture runs the
 * dialog, keeps just its parameters, and does the rescaling and encoding with a progress display
 * after the dialog has closed.
 */
#include "graphics/bitmaps/graphic_resize_dialog.h"

#include <wx/weakref.h>

#include "graphics/bitmaps/graphic.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/run_with_progress.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/colour_picker.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/inputs/zoomed_bitmap_view.h"
#include "widgets/layout/sizer_chain.h"

using qwx::SizerChain;

namespace {

/// The approximate size of the preview when the dialog opens. Larger pictures are shown reduced.
const wxSize roomForPreview(600, 420);

} // namespace

GraphicResizeDialog::GraphicResizeDialog(wxWindow* parent, const quor::String& title)
    : Dialog(parent, title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "GraphicResizeDialog") {
    auto all = SizerChain::vertical();
    all.add(quor::withHelpId("GraphicResizeDialog/optionsBox", new qwx::LabelDivider(this)), 0, wxEXPAND);
    // Creates the option controls, which update and the connections below rely on.
    all.add(createOptions(), 0, wxEXPAND);
    all.add(quor::withHelpId("GraphicResizeDialog/previewBox", new qwx::LabelDivider(this)), 0, wxEXPAND);
    preview = quor::withHelpId("GraphicResizeDialog/previewWindow", new qwx::ZoomedBitmapView(this));
    auto* const zoom = quor::withHelpId("GraphicResizeDialog/previewZoom", new qwx::ZoomControls(this));
    preview->setBorderShown(true);
    preview->setCheckerboardShown(true);
    preview->setControls(*zoom);

    auto below = SizerChain::horizontal();
    below.add(zoom, 0, wxALIGN_CENTRE_VERTICAL).addSpacer(0, 1);
    auto* const ok = quor::withHelpId("GraphicResizeDialog/ok", qwx::createOkButton(this));
    below.add(ok, 0, wxALIGN_CENTRE_VERTICAL);
    below.add(quor::withHelpId("GraphicResizeDialog/cancel", qwx::createCancelButton(this)), 0,
              wxALIGN_CENTRE_VERTICAL);
    all.add(preview, 1, wxEXPAND).add(below, 0, wxEXPAND);
    setContent(all, {640, 700}, "GraphicResizeDialog/geometry");
    // Sets the initial state of the scale boxes. No preview is requested yet, as there is no
    // source graphic until setSourceGraphic is called.
    update();

    for (qwx::CheckBox* const box : {autoFit, keepAspect, transparent})
        box->clicked.connect(this, &GraphicResizeDialog::update);
    for (qwx::SpinBoxDouble* const box : {offsetX, offsetY})
        box->valueChanged.connect(this, &GraphicResizeDialog::update);
    // Each scale box passes its value to the other one, while the remaining options go straight to
    // update.
    scaleX->valueChanged.connect(this, [this](double scale) { followScale(*scaleY, scale); });
    scaleY->valueChanged.connect(this, [this](double scale) { followScale(*scaleX, scale); });
    background->colourChanged.connect(this, &GraphicResizeDialog::update);
}

SizerChain GraphicResizeDialog::createOptions() {
    const auto checked = [this](std::string_view key) {
        auto* const box = quor::withHelpId(key, new qwx::CheckBox(this));
        box->SetValue(true);
        return box;
    };
    autoFit = checked("GraphicResizeDialog/autoFit");
    keepAspect = checked("GraphicResizeDialog/maintainAspectRatio");

    // Four columns hold two pairs of label and box per row, and the last one takes the spare
    // width. The colour's row has just one label, so a spacer fills its third cell to keep the
    // check box in the last column.
    auto table = SizerChain::flex(0, 4);
    table.growColumn(3);
    const auto addLabel = [&](std::string_view key) {
        table.add(quor::withHelpId(key, new qwx::Label(this)), 0, wxALIGN_CENTRE_VERTICAL);
    };
    constexpr double limit = 10000;
    // Adds a label and its box as neighbouring cells, so the order of the calls decides the
    // layout. All numbers share the upper limit; scales start at 1 and can't be negative, while
    // offsets start at 0 and can.
    const auto addNumber = [&](std::string_view labelKey, std::string_view key, double least, double start,
                               double step) {
        addLabel(labelKey);
        auto* const box = quor::withHelpId(key, new qwx::SpinBoxDouble(this, least, limit, start, step));
        table.add(box, 0, wxEXPAND);
        return box;
    };
    scaleX = addNumber("GraphicResizeDialog/labelScaleX", "GraphicResizeDialog/scaleX", 0, 1, 0.1);
    scaleY = addNumber("GraphicResizeDialog/labelScaleY", "GraphicResizeDialog/scaleY", 0, 1, 0.1);
    offsetX = addNumber("GraphicResizeDialog/labelOffsetX", "GraphicResizeDialog/offsetX", -limit, 0, 1);
    offsetY = addNumber("GraphicResizeDialog/labelOffsetY", "GraphicResizeDialog/offsetY", -limit, 0, 1);
    addLabel("GraphicResizeDialog/labelBackgroundColour");
    background = quor::withHelpId("GraphicResizeDialog/backgroundColour", new qwx::ColourPicker(this));
    background->setColour(quor::ColourRgba());
    background->SetMinSize({240, wxDefaultCoord});
    transparent = checked("GraphicResizeDialog/backgroundTransparent");
    table.add(background, 0, wxEXPAND).addSpacer(0).add(transparent, 0, wxALIGN_CENTRE_VERTICAL);

    auto options = SizerChain::vertical();
    options.add(SizerChain::horizontal().add(autoFit).add(keepAspect)).add(table, 0, wxEXPAND);
    return options;
}

// May be called again for another graphic, which replaces the preview worker.
void GraphicResizeDialog::setSourceGraphic(const Graphic& graphic, wxSize size) {
    previews = std::make_unique<Previews>(
        [source = graphic.image()](const GraphicResizeParams& wanted, const auto&) {
            return std::make_shared<const wxImage>(wanted.apply(source));
        },
        [this](const std::shared_ptr<const wxImage>& image) { showPreview(image ? *image : wxImage()); },
        Previews::Order::OneByOne);
    targetSize = size;
    // A picture counts as too large if either side exceeds the room: 800 x 300 is shown reduced,
    // 600 x 420 is not.
    preview->setFit(size.x > roomForPreview.x || size.y > roomForPreview.y);
    // Has to follow the assignment of the target size, which is part of the requested parameters.
    update();
}

GraphicResizeParams GraphicResizeDialog::params() const {
    return {.autoFit = autoFit->GetValue(),
            .keepAspect = keepAspect->GetValue(),
            .scaleX = scaleX->value(),
            .scaleY = scaleY->value(),
            .offsetX = offsetX->value(),
            .offsetY = offsetY->value(),
            .colour = background->colour().colour(),
            .transparent = transparent->GetValue(),
            .targetWidth = targetSize.x,
            .targetHeight = targetSize.y};
}

// Copies the scale to the other box if the aspect ratio is kept. The other box's signal is blocked
// meanwhile, as it would call this method again for the first box. Setting X to 0.5 thus sets Y to
// 0.5 and requests one preview.
void GraphicResizeDialog::followScale(qwx::SpinBoxDouble& other, double scale) {
    if (keepAspect->GetValue()) {
        const quor::SignalBlocker silent(other.valueChanged);
        other.setValue(scale);
    }
    update();
}

// The scales can't be edited while the picture is fitted automatically. Their values are still
// part of the parameters.
void GraphicResizeDialog::update() {
    scaleX->Enable(!autoFit->GetValue());
    scaleY->Enable(!autoFit->GetValue());
    if (previews) previews->request(params());
}

void GraphicResizeDialog::showPreview(const wxImage& image) {
    // An invalid image clears the preview, since a bitmap can't be made from it.
    preview->setBitmap(image.IsOk() ? wxBitmap(image) : wxBitmap());
}

std::optional<RescaledPicture> askRescaledPicture(wxWindow* window, const quor::String& title,
                                                  const Graphic& graphic, wxSize size) {
    // Taken before the dialog opens, so the later steps don't need the graphic any more.
    const wxImage image = graphic.image();
    // Becomes null if the window is destroyed while the dialog is open.
    const wxWeakRef<wxWindow> parent(window);
    GraphicResizeParams params;
    {
        GraphicResizeDialog dialog(window, title);
        dialog.setSourceGraphic(graphic, size);
        if (dialog.ShowModal() != wxID_OK) return std::nullopt;
        // Read while the controls still exist, as the dialog is destroyed at the end of this
        // block.
        params = dialog.params();
    }
    std::optional<RescaledPicture> rescaled;
    const auto rescale = [&](quor::WorkProgress& progress) {
        // Applies the final parameters to the full image again, as the last preview shown may
        // belong to earlier options.
        rescaled.emplace(params, EncodedPicture(params.apply(image), &progress));
    };
    const bool isDone = parent && runWithProgress(parent, title, rescale);
    // A result is returned only if the work ran to its end. If the window is gone or the work was
    // stopped, the caller gets nothing, just as after a cancel.
    return isDone ? std::move(rescaled) : std::nullopt;
}
