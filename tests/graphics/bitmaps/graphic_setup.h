/*
 * Gives the graphics tests a setup, its two graphics models and a folder, with helpers that make
 * graphics, selectors and gauges in it. Pictures have a single colour, so a test can tell them
 * apart by one pixel. writePicture() goes through a PNG file, while addGraphic() builds the
 * graphic in memory, and addGauge() shows either kind on a gauge.
 */
#pragma once

#include "framework/services/files.h"
#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_input_model.h"
#include "graphics/bitmaps/graphic_source_input.h"
#include "graphics/bitmaps/image_files.h"
#include "setup/channels/setup_channel.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"

// An opaque colour gets no alpha channel at all, so HasAlpha() tells an opaque picture from a
// translucent one.
inline wxImage plainImage(wxSize size, quor::ColourRgba colour) {
    wxImage image(size);
    image.SetRGB(wxRect(size), colour.red, colour.green, colour.blue);
    if (colour.alpha == 255) return image;
    // Allocates the channel; until then GetAlpha() returns null and there is nothing to fill.
    image.SetAlpha();
    std::fill_n(image.GetAlpha(), size.x * size.y, colour.alpha);
    return image;
}

// A picture without an alpha channel counts as 255, which lets its pixels be compared with an
// opaque ColourRgba.
inline quor::ColourRgba pixelOf(const wxImage& image, int x, int y) {
    return {image.GetRed(x, y), image.GetGreen(x, y), image.GetBlue(x, y),
            image.HasAlpha() ? image.GetAlpha(x, y) : uint8_t(255)};
}

/// A new setup with its lists of graphics, and a folder for pictures.
struct GraphicSetup : NewSetup {
    explicit GraphicSetup(uint16_t displayType = DISPLAY_JW24) : NewSetup(displayType, {plugInGraphics}) {}

    GraphicModel& graphics = setup->part<GraphicModel>();
    GraphicInputModel& inputs = setup->part<GraphicInputModel>();
    const TemporaryFolder folder;

    quor::String pathOf(const std::string& name) const { return (folder.path / name).string(); }
    /// Writes a picture of one colour, and returns its path.
    quor::String writePicture(const std::string& name, wxSize size, quor::ColourRgba colour = {200, 0, 0}) {
        // Writing the same name again replaces the file, which is how tests change the source of a
        // graphic.
        quor::writeFileBytes(pathOf(name), encodePng(plainImage(size, colour)));
        return pathOf(name);
    }
    /// Adds a graphic that has no file.
    quor::GuardedPtr<Graphic> addGraphic(const quor::String& name, wxSize size = {4, 4},
                                         quor::ColourRgba colour = {200, 0, 0}) {
        return graphics.addTemporary(Graphic::temporaryFromBitmap(name, plainImage(size, colour)))
            ->graphicAt(0);
    }
    GraphicSourceInput& addSelector(const char* name, int entries = 2) {
        const auto channel = add(ChannelKind::BitmapSelector, name).item();
        GraphicSourceInput& selector = *graphicSourceForChannel(channel)->asInput();
        selector.setCount(entries);
        return selector;
    }
    quor::RCPtr<SetupItem> addGauge(const quor::GuardedPtr<Graphic>& graphic) {
        const SetupUndoScope scope(*setup, "Add gauge");
        const quor::RCPtr<SetupItem> gauge = addItem(TID_GAUGE, "Image");
        graphicSourceForGraphic(graphic->item())->assignTo(*gauge);
        return gauge;
    }
};
