#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/base/enum_traits.h"
#include "framework/models/model_proxy.h"

namespace quor {

class Archive;
class SettingsProperty;

enum class ModelSortMode { None = 0, Ascending = 1, Descending = 2 };

template <>
const EnumTraits<ModelSortMode>& EnumTraits<ModelSortMode>::instance();

/// Sorts the rows of a model in another way than by comparing their cells.
class ModelSortPolicy {
  public:
    virtual ~ModelSortPolicy() = default;
    /// Sorts `rows`, the numbers of all top-level rows of the source.
    virtual void sort(const Model& source, std::vector<int>& rows, int column, ModelSortMode mode) const = 0;
};

/// A policy with one comparison for each direction. A comparison returns true if the left row comes before
/// the right one.
class ModelSortPolicyGeneric final : public ModelSortPolicy {
  public:
    using Comparison = std::function<bool(const Model& source, int column, int left, int right)>;

    ModelSortPolicyGeneric(Comparison ascending, Comparison descending)
        : ascending(std::move(ascending)), descending(std::move(descending)) {}
    void sort(const Model& source, std::vector<int>& rows, int column, ModelSortMode mode) const override;

  private:
    Comparison ascending;
    Comparison descending;
};

/// A policy with the same order for all columns and both directions.
class ModelSortPolicyGenericFixed final : public ModelSortPolicy {
  public:
    using Comparison = std::function<bool(const Model& source, int left, int right)>;

    explicit ModelSortPolicyGenericFixed(Comparison comparison) : comparison(std::move(comparison)) {}
    void sort(const Model& source, std::vector<int>& rows, int column, ModelSortMode mode) const override;

  private:
    Comparison comparison;
};

/// Sorts the top-level rows of its source by a column. Equal rows are ordered by the former sort columns.
/// While sorting is on, the rows below the top level aren't shown.
///
/// The rows are sorted only when they are needed, so that many changes cost one sort.
class ModelProxySort : public ModelProxy {
  public:
    void setSort(int column, ModelSortMode mode);
    /// Sorts in ascending order, or not at all.
    void setSorted(bool on) { setSort(column, on ? ModelSortMode::Ascending : ModelSortMode::None); }
    int sortColumn() const { return column; }
    ModelSortMode sortMode() const { return mode; }
    /// Lets the policy sort the rows, from the next sort on. With null, rows are sorted by their cells. The
    /// policy belongs to the caller.
    void setSortPolicy(const ModelSortPolicy* newPolicy) { policy = newPolicy; }
    /// Makes the proxy sort again when rows are next needed.
    void invalidate() { isSorted = false; }

    /// Returns a setting that remembers the column and the mode.
    std::shared_ptr<SettingsProperty> stateSetting(String key);
    void serializeState(Archive& archive);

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
    void onSourceLayoutChanged() override;
    void onSourceChanged(const ModelSelection& selection, const Model* model) override;

  private:
    struct Order {
        int column;
        ModelSortMode mode;
    };

    bool isSorting() const { return mode != ModelSortMode::None; }
    void ensureSorted() const;
    void sortBy(const Model& source, Order order) const;

    int column = 0;
    ModelSortMode mode = ModelSortMode::None;
    std::vector<Order> former; // the former orders by other columns, the latest last
    const ModelSortPolicy* policy = nullptr;

    mutable bool isSorted = false;
    mutable std::vector<int> rows;      // of the source, in the order in which they are shown
    mutable std::vector<int> positions; // the place of each source row in `rows`
};

} // namespace quor
