#pragma once

#include <optional>

#include "framework/models/model_proxy_sort.h"
#include "framework/models/random_access_model.h"

class wxFont;

/// A list of font faces by name. Each row shows the name twice, the second time in the face itself.
class FontFacesModel : public quor::DequeModel<quor::String> {
  public:
    FontFacesModel();

    /// Returns the rows sorted by name, for use in grids.
    quor::ModelProxySort& sorted() { return byName; }
    /// Returns the first row with exactly this name.
    std::optional<int> findRow(const quor::String& face) const;

  protected:
    /// Returns a font with the face of a row. Its size doesn't matter.
    virtual wxFont sampleFont(int row) const;
    void replaceRows(std::deque<quor::String> names);

  private:
    void drawRow(const quor::String& name, const quor::FieldTraitsDrawParams& params) const;

    quor::ModelProxySort byName;
};
