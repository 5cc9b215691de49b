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

/// Orders the rows of a model that has an order of its own.
class ModelSortPolicy {
  public:
    virtual ~ModelSortPolicy() = default;
    /// Puts the source's top-level rows in order. All of them stand in the list, each once.
    virtual void sort(const Model& source, std::vector<int>& rows, int column, ModelSortMode mode) const = 0;
};

/// A policy of two functions, one for each direction, that tell whether a row comes before another.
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

/// Shows the top-level rows of its source ordered by a column, or as they are when it doesn't sort. Rows that
/// compare equal stand as the columns say by which they were sorted before, and else as in the source: the
/// order never depends on how the source came to its rows. While it sorts, nothing below those rows is shown.
///
/// The rows are sorted when they are next asked for, so that many changes cost one sort.
class ModelProxySort : public ModelProxy {
  public:
    void setSort(int column, ModelSortMode mode);
    /// Sorts in ascending order, or not at all.
    void setSorted(bool on) { setSort(column, on ? ModelSortMode::Ascending : ModelSortMode::None); }
    int sortColumn() const { return column; }
    ModelSortMode sortMode() const { return mode; }
    /// Orders the rows from the next sort on, in place of their cells. Null ends that; the policy belongs to
    /// the caller.
    void setSortPolicy(const ModelSortPolicy* newPolicy) { policy = newPolicy; }
    /// Sorts again before rows are next asked for.
    void invalidate() { isSorted = false; }

    /// Remembers the column and the mode.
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
    std::vector<Order> former; // by other columns, the latest last
    const ModelSortPolicy* policy = nullptr;

    mutable bool isSorted = false;
    mutable std::vector<int> rows;      // of the source, in the order in which they are shown
    mutable std::vector<int> positions; // of each row of the source in `rows`
};

} // namespace quor
