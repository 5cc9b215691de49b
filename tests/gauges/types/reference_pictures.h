#pragma once

#include "gauges/types/drawn_setup.h"
#include "graphics/fonts/font_setup.h"

/// Returns the picture after ImageMagick has applied these operations.
inline wxImage converted(const wxImage& image, const std::string& operations) {
    const TemporaryFolder folder;
    const std::string file = (folder.path / "given.png").string();
    quor::writeFileBytes(file, encodePng(image));
    return decodeImage(printedBy("convert " + file + ' ' + operations + " png24:-"));
}

/// Returns the pictures' mean colour difference, from 0 to 255.
inline double differenceOf(const wxImage& one, const wxImage& other) {
    if (!one.IsOk() || !other.IsOk() || one.GetSize() != other.GetSize()) return 255;
    const size_t count = 3 * size_t(one.GetWidth()) * one.GetHeight();
    const unsigned char *const first = one.GetData(), *const second = other.GetData();
    double sum = 0;
    for (size_t index = 0; index < count; ++index) sum += std::abs(first[index] - second[index]);
    return sum / double(count);
}

/// Returns the name of the step that would be undone next.
inline std::string lastStepOf(const DrawnSetup& drawn) {
    return drawn.history.getText(drawn.history.index(drawn.setup->getUndoPosition(), 0)).toUtf8();
}
