#pragma once

#include <vector>

#include "framework/base/string.h"

class SetupItemAdaptor;
class wxImage;
struct DisplayTypeInfo;

/// How lengths change when a page moves to a display of another size.
struct PageScaling {
    double x = 1;
    double y = 1;
    /// The smaller factor, for pictures and for lengths without a direction, such as a radius.
    double whole = 1;

    PageScaling() = default;
    PageScaling(const DisplayTypeInfo& from, const DisplayTypeInfo& to);

    explicit operator bool() const { return x != 1 || y != 1; }
};

/// Scales everything that gauges and their entries measure in pixels. Round gauges and pictures keep their
/// shape. Gauges on a dial or a picture keep their place on it.
void scaleGauges(const std::vector<SetupItemAdaptor>& gauges, const PageScaling& scaling);
/// Scales a graphic's picture, and stores the factor for the next time that its file is read.
void scaleGraphicItem(SetupItemAdaptor graphic, const PageScaling& scaling);
/// Returns the stored picture; invalid if there is none.
wxImage storedImageOf(const SetupItemAdaptor& graphic);
/// True if both graphics have the same stored picture, or if `graphic` has none and is its file.
bool isSamePicture(const SetupItemAdaptor& graphic, const SetupItemAdaptor& other);
/// Gives a graphic another name. It can still be read again from its file.
void renameGraphicItem(SetupItemAdaptor graphic, const quor::String& name);

/// Deletes the sizes of gauges, fonts and pictures for other displays. Some setups contain them, but the
/// program doesn't use them.
void dropSizesOfOtherDisplays(const SetupItemAdaptor& contents);
