#pragma once

#include <optional>

#include "framework/models/model_proxy_sort.h"
#include "framework/models/random_access_model.h"

class wxFont;

/// A list of the names of faces. A `qwx::ModelTraitsRenderer` of it draws each name a second time, in the
/// face itself.
class FontFacesModel : public quor::DequeModel<quor::String> {
  public:
    FontFacesModel();

    /// The same rows in the order of their names, as grids show them.
    quor::ModelProxySort& sorted() { return byName; }
    /// The first row of exactly this name.
    std::optional<int> findRow(const quor::String& face) const;

  protected:
    /// The font in which a row shows its face, at any size.
    virtual wxFont sampleFont(int row) const;
    void replaceRows(std::deque<quor::String> names);

  private:
    void drawRow(const quor::String& name, const quor::FieldTraitsDrawParams& params) const;

    quor::ModelProxySort byName;
};
