#pragma once

#include <functional>
#include <vector>

#include "framework/models/model_proxy.h"

namespace quor {

/// Hides the top-level rows of its source for which a function returns true. All rows below a shown row are
/// shown, too.
class ModelProxyHide : public ModelProxy {
  public:
    /// Returns true if a top-level row of the source is to be hidden. It is called for every row after every
    /// change, so it has to be fast.
    using HideFunction = std::function<bool(Model* source, int row)>;

    /// Takes effect with the next `rebuildRows`. An empty function hides nothing.
    void setHideFunction(HideFunction function) { hideFunction = std::move(function); }
    /// While the proxy is disabled, it shows all rows.
    void setEnabled(bool on);
    bool isEnabled() const { return enabled; }

    /// Calls the hide function for all rows, and announces the change, if any.
    void rebuildRows();
    /// Hides the shown rows for which the hide function returns true, without announcing it.
    void dropHiddenRows();

    /// Returns the source's number of a row, or -1 if this proxy has no such row.
    int sourceRowOf(int row) const;
    /// Returns this proxy's number of a row, or -1 if the row is hidden.
    int proxyRowOf(int sourceRow) const;

    int rowCount(const ModelIndex& parent = {}) const override;
    ModelIndex index(int row, int column, const ModelIndex& parent = {}) const override;
    ModelIndex mapToDelegate(const ModelIndex& index) const override;
    ModelIndex mapFromDelegate(const ModelIndex& index) const override;
    void notifySourceChanged(Model* source) override;

  protected:
    void onSourceRowsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceRowsRemoved(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsInserted(const ModelIndex& parent, int first, int last) override;
    void onSourceColumnsRemoved(const ModelIndex& parent, int first, int last) override;
    void onSourceChanged(const ModelSelection& selection, const Model* model) override;

  private:
    bool isHiding() const { return enabled && hideFunction; }
    /// True if the row is on the top level and the hide function is in use.
    bool isFiltered(const ModelIndex& index) const;
    bool showRows(std::vector<int> rows);
    void followRows(const Signal<const ModelIndex&, int, int>& signal, const ModelIndex& parent, int first,
                    int last);

    HideFunction hideFunction;
    bool enabled = true;
    std::vector<int> visibleRows; // ascending rows of the source
    std::vector<int> positions;   // the place of each source row in `visibleRows`, or -1
};

} // namespace quor
