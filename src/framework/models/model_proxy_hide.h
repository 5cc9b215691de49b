#pragma once

#include <functional>
#include <vector>

#include "framework/models/model_proxy.h"

namespace quor {

/// Leaves out those top-level rows of its source that a function hides. What lies below the others is shown
/// whole.
class ModelProxyHide : public ModelProxy {
  public:
    /// Whether a top-level row of the source is hidden. It is asked for every row after every change: answer
    /// quickly.
    using HideFunction = std::function<bool(Model* source, int row)>;

    /// Takes effect with the next `rebuildRows`. An empty function hides nothing.
    void setHideFunction(HideFunction function) { hideFunction = std::move(function); }
    /// While it is off, all rows are shown.
    void setEnabled(bool on);
    bool isEnabled() const { return enabled; }

    /// Asks for all rows anew, and announces a change if others are shown than before.
    void rebuildRows();
    /// Takes away the shown rows that the function hides by now, and announces nothing.
    void dropHiddenRows();

    /// The source's row, or -1 when there is no such row here.
    int sourceRowOf(int row) const;
    /// The row here, or -1 for a hidden one. Negative numbers stay.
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
    /// Whether this proxy decides about the row, and not the source alone.
    bool isFiltered(const ModelIndex& index) const;
    bool showRows(std::vector<int> rows);
    void followRows(const Signal<const ModelIndex&, int, int>& signal, const ModelIndex& parent, int first,
                    int last);

    HideFunction hideFunction;
    bool enabled = true;
    std::vector<int> visibleRows; // ascending rows of the source
    std::vector<int> positions;   // of each row of the source in `visibleRows`, or -1
};

} // namespace quor
