/*
 * Stores icons in the form that suits their source, and rebuilds them from it. Forms are told
 * apart by their elements and attributes, so `store` and the loaders must use the same names.
 * Layered pictures hold another icon in a "source" element, and pictures of the program are stored
 * by name alone. When loading, the loaders are tried in turn until one recognises its form.
 */
#include "widgets/graphics/icon_archive.h"

#include <wx/base64.h>
#include <wx/imagpng.h>
#include <wx/mstream.h>

#include "framework/base/log.h"
#include "framework/serial/archive/archive.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/icon_sources.h"

using quor::Archive;
using quor::ArchiveScope;
using quor::String;

namespace qwx {

namespace {

// The archive's functions serve both directions and need a variable they can write to. Taking the
// value as a copy lets callers pass temporary results.
template <class Value>
void storeAttribute(Archive& archive, const char* name, Value value) {
    archive.serializeAttribute(name, value);
}
void storeElement(Archive& archive, const char* name, String text) {
    archive.serializeElement(name, text);
}

// The inner icon gets no name. A scaled bitmap that came from a file is therefore stored here as
// pixels, and not by its path.
void storeInner(Archive& archive, const IconSourcePtr& inner) {
    Icon icon(inner);
    archive.serializeElement("source", icon);
}

String toPngText(const wxBitmap& bitmap) {
    if (!bitmap.IsOk()) return {};
    wxImage image = bitmap.ConvertToImage();
    wxMemoryOutputStream stream;
    // A handler of its own is used, so PNG needn't be registered with wxImage.
    wxPNGHandler().SaveFile(&image, stream, false);
    return wxBase64Encode(stream.GetOutputStreamBuffer()->GetBufferStart(), stream.GetSize());
}

// The order of the tests matters. Pictures of the program also carry a name, so their types must
// be tested before the name is taken for a file's path. An empty icon without a name writes
// nothing at all.
void store(Archive& archive, const Icon& icon) {
    const IconSource* source = icon.source().get();
    if (const auto* themed = dynamic_cast<const IconSourceAutoTheme*>(source)) {
        const ArchiveScope element("autotheme", archive);
        // Only the light picture is stored; `loadThemed` builds the themed source from it alone.
        storeInner(archive, themed->lightSource());
    } else if (const auto* coloured = dynamic_cast<const IconSourceColourized*>(source)) {
        const ArchiveScope element("colourized", archive);
        // Just the present colour is stored, not the rule behind it. `loadColourized` has to infer
        // from its value whether the icon should follow buttons' texts.
        storeAttribute(archive, "colour", colourToString(coloured->pixelRule().now().colour));
        storeInner(archive, coloured->innerSource());
    } else if (const auto* ico = dynamic_cast<const IconSourceIco*>(source); ico && !ico->file().empty()) {
        storeAttribute(archive, "base_size", ico->baseSize());
        storeElement(archive, "ico", wxBase64Encode(ico->file().data(), ico->file().size()));
    } else if (const auto* svg = dynamic_cast<const IconSourceSvg*>(source)) {
        storeAttribute(archive, "base_size", svg->baseSize());
        storeElement(archive, "svg", svg->text());
    } else if (dynamic_cast<const IconSourcePngResource*>(source) ||
               dynamic_cast<const IconSourceResource*>(source)) {
        storeAttribute(archive, "name", source->name());
    } else if (!icon.name().empty()) {
        storeAttribute(archive, "src", icon.name());
    } else if (source) {
        storeElement(archive, "data", toPngText(source->bitmap(100)));
    }
}

// The functions that return an optional icon each load one form of icon. They return nothing if the icon was
// stored in another form.

Icon loadInner(Archive& archive) {
    Icon icon;
    archive.serializeElement("source", icon);
    return icon;
}

std::optional<Icon> loadThemed(Archive& archive) {
    const ArchiveScope element("autotheme", archive);
    // Returning nothing means that the form is absent, and lets `load` go on to the next loader.
    if (!element) return {};
    const Icon light = loadInner(archive);
    // An empty light icon is still a result: the form was recognised, so the search must end.
    return light.isEmpty() ? light : Icon(std::make_shared<IconSourceAutoTheme>(light.source()));
}

/// Loads an icon in one colour. If buttons' texts have this colour, the icon follows them. The program's own
/// pictures keep their colours instead.
std::optional<Icon> loadColourized(Archive& archive) {
    const ArchiveScope element("colourized", archive);
    if (!element) return {};
    String text;
    archive.serializeAttribute("colour", text);
    const auto colour = quor::colourFromText(text).value_or(quor::ColourRgba());
    const Icon icon = loadInner(archive);
    if (icon.isEmpty()) return icon;

    const IconSourcePtr& inner = icon.source();
    const auto* coloured = dynamic_cast<const IconSourceColourized*>(inner.get());
    // The inner picture already has this colour, so another layer would change nothing.
    if (coloured && coloured->pixelRule().now().colour == colour) return Icon(inner);
    // A colour other than that of buttons' texts is kept as a fixed one. The comparison uses the
    // theme at the time of loading.
    if (colour != toColourRgba(systemColour(wxSYS_COLOUR_BTNTEXT))) return icon.colourized(colour);
    if (dynamic_cast<const IconSourceResource*>(inner.get())) return Icon(inner);
    if (dynamic_cast<const IconSourcePngResource*>(inner.get())) {
        // The wrapper carries the name, so the icon is stored by name the next time, as those from
        // `FindThemedPng` are.
        return Icon(std::make_shared<IconSourceResource>(inner, inner->name()));
    }
    return icon.colourized(SmartColour(wxSYS_COLOUR_BTNTEXT));
}

int loadBaseSize(Archive& archive) {
    int size = -1;
    archive.serializeAttribute("base_size", size);
    return size;
}

// Tells a missing element, which returns nothing, from an empty one, which returns an empty
// vector. Text that can't be decoded also gives an empty vector, as the decoder then returns an
// empty buffer.
std::optional<std::vector<char>> loadBytes(Archive& archive, const char* element) {
    String text;
    if (!archive.serializeElement(element, text)) return {};
    if (text.empty()) return std::vector<char>(); // the decoder doesn't accept empty texts
    const wxMemoryBuffer bytes = wxBase64Decode(text, wxBase64DecodeMode_SkipWS);
    const auto* begin = static_cast<const char*>(bytes.GetData());
    return std::vector<char>(begin, begin + bytes.GetDataLen());
}

std::optional<Icon> loadIco(Archive& archive) {
    const int baseSize = loadBaseSize(archive);
    auto file = loadBytes(archive, "ico");
    if (!file) return {};
    // An empty "ico" element stands for an empty icon, and no source is made from zero bytes.
    if (file->empty()) return Icon();
    return Icon(std::make_shared<IconSourceIco>(std::move(*file), baseSize));
}

std::optional<Icon> loadSvg(Archive& archive) {
    const int baseSize = loadBaseSize(archive);
    std::string text;
    if (!archive.serializeElement("svg", text)) return {};
    SvgDocument document;
    document.parse(text);
    return Icon(std::make_shared<IconSourceSvg>(std::move(document), baseSize));
}

/// Loads one of the program's pictures. Older window layouts may add "_png" to its name, or name the dark
/// variant.
std::optional<Icon> loadNamed(Archive& archive) {
    String name;
    archive.serializeAttribute("name", name);
    // Without a name the icon has another form, so the loaders for files and pixels get their
    // turn.
    if (name.empty()) return {};
    wxString rest;
    // The suffix is handled first, so "dark-open_png" becomes "dark-open.png" and then "open.png".
    // With the prefix left in place, `FindThemedPng` would look for a dark variant of the dark
    // picture.
    if (name.EndsWith(L"_png", &rest)) name = rest + L".png";
    if (name.StartsWith(L"dark-", &rest)) name = rest;
    const Icon icon = FindThemedPng(name);
    if (icon.isEmpty()) {
        quor::logging::Log::write(quor::logging::Level::Warning, "Icon::serialize cannot find resource ",
                                  name);
    }
    return icon;
}

std::optional<Icon> loadFile(Archive& archive) {
    String path;
    if (!archive.serializeAttribute("src", path)) return {};
    Icon icon;
    // The result of `loadFile` can be ignored, as it leaves the icon empty on failure. That empty
    // icon still ends the search.
    if (!path.empty()) icon.loadFile(path);
    return icon;
}

std::optional<Icon> loadPicture(Archive& archive) {
    const auto file = loadBytes(archive, "data");
    if (!file) return {};
    // The bytes are only borrowed by the call, and `file` lives until the icon has been made.
    return Icon(readPng({file->data(), file->size()}));
}

void load(Archive& archive, Icon& icon) {
    // The first loader that returns a value wins, even if its icon is empty. If none does, `icon`
    // keeps its old value, so `loadInner` starts with an empty one.
    for (const auto form : {loadThemed, loadColourized, loadIco, loadSvg, loadNamed, loadFile, loadPicture}) {
        if (auto loaded = form(archive)) {
            icon = std::move(*loaded);
            return;
        }
    }
}

} // namespace

void serialize(Archive& archive, Icon& icon) {
    if (archive.isLoading()) {
        load(archive, icon);
    } else {
        store(archive, icon);
    }
}

} // namespace qwx
