#pragma once

#include <optional>
#include <set>
#include <unordered_map>

#include "framework/models/model.h"
#include "screens/library/screen_library_source.h"
#include "widgets/graphics/cache_context.h"

/// Lists the items of a source in one column. Changes are collected while the cache delivers results.
class ScreenLibraryModel final : public quor::Model, private qwx::CacheContextListener {
  public:
    /// Without a source, the model has no rows.
    explicit ScreenLibraryModel(std::shared_ptr<ScreenLibrarySource> source = {});
    ScreenLibraryModel(const ScreenLibraryModel&) = delete;
    ~ScreenLibraryModel() override;

    void setSource(std::shared_ptr<ScreenLibrarySource> newSource);
    ScreenLibrarySource& source() const { return *listed; }

    /// Returns null if there is no such row.
    ScreenLibraryItem::Pointer itemAt(int row) const { return listed->getItem(row); }
    /// Returns the default attributes if there is no such row.
    const ScreenLibraryPageInfo& infoAt(int row) const;
    /// Returns the row of an item, or of a newer item for the same page. Returns -1 if there is none.
    int findRow(const ScreenLibraryItem& item) const;
    /// True if an earlier row has the same stored picture.
    bool isDuplicate(int row) const;

    /// Returns the page's name, or its tool tip for `ValueRole::SecondText`.
    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;
    int columnCount(const quor::ModelIndex& = {}) const override { return 1; }
    quor::String getHeaderText(int column, const quor::ModelIndex& parent = {}) const override;

  private:
    void cacheUpdateBegin() override { isDeferring = true; }
    void cacheUpdateEnd() override;
    void leaveSource();
    void onSourceChanged();
    void onSourceItemChanged(int row);

    std::shared_ptr<ScreenLibrarySource> listed;
    bool isDeferring = false;
    bool isResetPending = false;
    std::set<int> pendingRows;
    mutable std::optional<std::unordered_map<std::string, int>> firstRowsByImage; // made when needed
};
