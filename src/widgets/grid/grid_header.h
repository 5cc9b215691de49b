#pragma once

#include <wx/defs.h>
#include <wx/gdicmn.h>

#include "framework/base/guarded_object.h"
#include "framework/models/alignment.h"

class wxWindow;

namespace quor {
class Model;
}

namespace qwx {

/// The interface between a grid and the window that shows the titles of its columns or rows. The grid owns
/// the header, whose window is a child of the grid.
class GridHeader : public quor::RefCountedGuardedObject {
  public:
    virtual wxWindow* window() const = 0;
    /// Sets the model with the titles. Null removes them.
    virtual void setModel(quor::Model* model) = 0;
    /// `wxHORIZONTAL` if the header has the titles of columns.
    virtual wxOrientation orientation() const = 0;
    /// The grid reserves this height for the titles of columns, or this width for the titles of rows.
    virtual wxSize bestSize() const = 0;
    virtual int count() const = 0;
    /// Called by the grid when sizes have changed. The header must not report them back.
    virtual void setItemSize(int index, double size) = 0;
    virtual void setUniformItemSize(double size) = 0;
    virtual void setRect(const wxRect& area) = 0;
    /// Scrolls the header to an offset in pixels.
    virtual void setScrollOffset(int offset) = 0;
    virtual void setItemAlignment(int column, quor::Alignment alignment) = 0;
};

} // namespace qwx
