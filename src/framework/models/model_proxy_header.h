#pragma once

#include "framework/models/model_proxy.h"

namespace quor {

/// Shows the column headers of its source as one row (`wxHORIZONTAL`), or its row headers as one column
/// (`wxVERTICAL`).
class ModelProxyHeader : public ModelProxy {
  public:
    explicit ModelProxyHeader(wxOrientation orientation) : orientation(orientation) {}

    /// The flags of every cell.
    int flags = ModelFlag::ReadOnlyCell;

    int rowCount(const ModelIndex& parent = {}) const override;
    int columnCount(const ModelIndex& parent = {}) const override;
    Variant getValue(const ModelIndex& index, ValueRole role) const override { return getText(index, role); }
    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override;
    int getFlags(const ModelIndex&) const override { return flags; }
    ModelIndex mapToDelegate(const ModelIndex&) const override { return {}; }
    ModelIndex mapFromDelegate(const ModelIndex&) const override { return {}; }

  protected:
    void onSourceRowsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceRowsRemoved(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) override;
    void onSourceChanged(const ModelSelection& selection, const Model* model) override;

  private:
    void followHeaders(wxOrientation changed);

    const wxOrientation orientation;
};

} // namespace quor
