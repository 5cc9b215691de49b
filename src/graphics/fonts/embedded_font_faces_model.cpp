/*
 * Keeps a list of font faces whose rows match the stored face items one to one, and finds the row
 * that a gauge's font refers to. `setFaces` fills both sides together, and the lookups go through
 * `faceAt`, which answers an empty item for a row out of range.
 */
#include "graphics/fonts/embedded_font_faces_model.h"

#include <algorithm>

#include <wx/font.h>

#include "graphics/fonts/gauge_font.h"
#include "setup/store/ids.h"

namespace {

// An embedded font is compared by the name and index that `setEmbeddedFace` derives from the face,
// a bitmap font by its Windows name and style. The styles must be equal as a whole.
bool standsForFace(const GaugeFont& font, const SetupItemAdaptor& face) {
    if (!face.storeItem()) return false;
    GaugeFont own;
    own.setEmbeddedFace(face);
    return font.embedded ? font.name == own.name && font.refIndex == own.refIndex
                         : font.name == face.getString(VID_FONT_WINDOWS_NAME) && font.style == own.style;
}

} // namespace

void EmbeddedFontFacesModel::setFaces(std::vector<SetupItemAdaptor> items) {
    faces = std::move(items);
    std::deque<quor::String> names;
    for (const SetupItemAdaptor& face : faces) names.push_back(face.getString(VID_NAME));
    replaceRows(std::move(names));
}

SetupItemAdaptor EmbeddedFontFacesModel::faceAt(int row) const {
    return row >= 0 && row < std::ssize(faces) ? faces[row] : SetupItemAdaptor();
}

std::optional<int> EmbeddedFontFacesModel::findFaceRow(const GaugeFont& font) const {
    const auto found =
        std::ranges::find_if(faces, [&](const auto& face) { return standsForFace(font, face); });
    // The first match wins. Without one, `findFace` turns the empty result into row -1 and so into
    // an empty item.
    return found == faces.end() ? std::nullopt : std::optional<int>(found - faces.begin());
}

wxFont EmbeddedFontFacesModel::sampleFont(int row) const {
    const SetupItemAdaptor face = faceAt(row);
    const auto style = face.getValueOr<uint32_t>(VID_FONT_STYLE, 0);
    return wxFontInfo()
        .FaceName(face.getString(VID_FONT_WINDOWS_NAME))
        .Bold(style & GaugeFont::Bold)
        .Italic(style & GaugeFont::Italic);
}
