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

/// What a grid asks of the window that shows the titles of its columns, or of its rows. The grid owns the
/// header, and the header's window is a child of the grid.
class GridHeader : public quor::RefCountedGuardedObject {
  public:
    virtual wxWindow* window() const = 0;
    /// Null shows no titles.
    virtual void setModel(quor::Model* model) = 0;
    /// `wxHORIZONTAL` for the titles of columns.
    virtual wxOrientation orientation() const = 0;
    /// The grid keeps the height of it free for columns' titles, and the width for rows' titles.
    virtual wxSize bestSize() const = 0;
    virtual int count() const = 0;
    /// The grid tells sizes with these two; the header doesn't report them back.
    virtual void setItemSize(int index, double size) = 0;
    virtual void setUniformItemSize(double size) = 0;
    virtual void setRect(const wxRect& area) = 0;
    /// In pixels.
    virtual void setScrollOffset(int offset) = 0;
    virtual void setItemAlignment(int column, quor::Alignment alignment) = 0;
};

} // namespace qwx
