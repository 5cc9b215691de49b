#pragma once

#include "framework/base/enum_traits.h"
#include "framework/models/model_proxy_sort.h"

class ScreenLibraryModel;

enum class ScreenLibrarySortMode { None, NameAsc, NameDesc, DateAsc, DateDesc, FileNameAsc, FileNameDesc };

template <>
const quor::EnumTraits<ScreenLibrarySortMode>& quor::EnumTraits<ScreenLibrarySortMode>::instance();

/// Sorts the rows of a library's model. If the tiles are sorted by date or file, the pages of one file stay
/// in the order of their numbers.
class ScreenLibrarySortProxy final : public quor::ModelProxySort, private quor::ModelSortPolicy {
  public:
    /// The model must outlive the proxy.
    explicit ScreenLibrarySortProxy(const ScreenLibraryModel& model) : model(model) { setSortPolicy(this); }

    ScreenLibrarySortMode order() const { return chosenOrder; }
    void setOrder(ScreenLibrarySortMode newOrder);

  private:
    void sort(const quor::Model& unsorted, std::vector<int>& order, int column,
              quor::ModelSortMode direction) const override;
    void onSourceChanged(const quor::ModelSelection& selection, const quor::Model* sender) override;

    const ScreenLibraryModel& model;
    ScreenLibrarySortMode chosenOrder = ScreenLibrarySortMode::None;
};
