#pragma once

#include <cstdio>
#include <filesystem>
#include <string>

#include <wx/image.h>

#include "graphics/fonts/embedded_fonts.h"
#include "graphics/fonts/gauge_font.h"
#include "platform/installed_fonts.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_pages.h"
#include "support/printed_by.h"
#include "widgets/graphics/agg_surface.h"

inline std::string fileOfFamily(const std::string& family, int weight = 400, bool italic = false) {
    return platform::findFont(family, weight, italic).value().path;
}

/// The path of a variable font, whose file has another name in newer versions of Debian.
inline const std::string variableFontFile = [] {
    const std::string folder = "/usr/share/fonts/truetype/inter-vf/", newer = folder + "InterVariable.ttf";
    return std::filesystem::exists(newer) ? newer : folder + "Inter-roman.var.ttf";
}();

/// Runs a Python script with fontTools, and returns what it prints. The script must not contain an
/// apostrophe.
inline std::string printedByFontTools(const std::string& script, const std::string& arguments) {
    return printedBy("/usr/bin/python3 -c 'import sys\nfrom fontTools.ttLib import *\n" + script + "' " +
                     arguments);
}

/// A black picture to draw on.
struct TextCanvas {
    static constexpr quor::ColourRgba white{255, 255, 255};

    explicit TextCanvas(int width = 400, int height = 120) : image(width, height) { surface.attach(image); }

    std::string pixels() const {
        return {reinterpret_cast<const char*>(image.GetData()),
                size_t(3 * image.GetWidth() * image.GetHeight())};
    }
    bool hasGrey() const { return pixels().find_first_not_of(std::string("\0\xFF", 2)) != std::string::npos; }
    wxRect inked() const {
        wxRect box;
        for (int y = 0; y < image.GetHeight(); ++y)
            for (int x = 0; x < image.GetWidth(); ++x)
                if (image.GetGreen(x, y)) box.Union({x, y, 1, 1});
        return box;
    }

    wxImage image;
    qwx::AggSurface surface;
};

/// Adds a page to an open setup or a bare store. The gauges in these tests are plain items.
inline SetupItemAdaptor addPage(SetupItemAdaptor contents, uint16_t number) {
    SetupItemAdaptor page = contents.appendItem(TID_SCREEN_PAGES);
    page.insertValueT<uint16_t>(VID_IDNUM, number);
    return page;
}

inline SetupItemAdaptor addWithFont(SetupItemAdaptor parent, uint16_t tid, const char* name,
                                    const GaugeFont& font) {
    SetupItemAdaptor item = parent.appendItem(tid);
    item.setString(VID_NAME, name);
    if (font.isValid()) font.writeToItem(item);
    return item;
}

inline GaugeFont vectorFontOf(const SetupItemAdaptor& fontItem, uint16_t size, uint32_t face = 0) {
    GaugeFont font({}, size);
    font.setEmbeddedFace(fontItem.getItem(TID_GROUP, face));
    return font;
}

/// Returns the faces of all embedded fonts, in the store's order.
inline std::vector<SetupItemAdaptor> embeddedFaceItems(const Setup& setup) {
    std::vector<SetupItemAdaptor> faces;
    for (const SetupItemAdaptor& font : embeddedFontItems(setup))
        for (const SetupItemAdaptor face : font.childRange(TID_GROUP)) faces.push_back(face);
    return faces;
}

/// An open setup without any page.
struct FontSetup : OpenSetup {
    explicit FontSetup(uint16_t displayType = DISPLAY_JW24) : OpenSetup((plugInFonts(), displayType)) {}

    GaugeFont embedded(const std::string& family, uint16_t size) {
        return vectorFontOf(embedFont(*setup, fileOfFamily(family)), size);
    }

    SetupItemAdaptor contents = info.get();
};
