#pragma once

#include <deque>
#include <map>
#include <vector>

#include "framework/models/random_access_model.h"

namespace quor {

/// A row of a StandardItemModel, or one cell of such a row. It has a value for each role. If a row has no
/// cells, its own values are shown in column 0.
class StandardModelItem : public RCObject {
  public:
    explicit StandardModelItem(int flags = ModelFlag::OrdinaryCell) : flags(flags) {}
    explicit StandardModelItem(const String& text, int flags = ModelFlag::OrdinaryCell);

    /// The flags of every cell in the row.
    int flags;
    int columnSpan = 1;
    int rowSpan = 1;

    virtual bool setData(ValueRole role, const Variant& value);
    /// Returns an empty value if there is none.
    virtual const Variant& data(ValueRole role) const;

    void appendCell(RCPtr<StandardModelItem> cell) { cells.push_back(std::move(cell)); }
    /// Null when the row has no such cell.
    StandardModelItem* cellAt(int column) const;
    /// Returns the row's value in a column.
    const Variant& cellData(ValueRole role, int column) const;
    /// Returns false if the row has no such column.
    bool setCellData(ValueRole role, const Variant& value, int column);
    String cellText(ValueRole role, int column) const { return cellData(role, column).toString(); }
    int cellColumnSpan(int column) const;

  private:
    const StandardModelItem* itemFor(int column) const;

    std::map<ValueRole, Variant> values;
    std::vector<RCPtr<StandardModelItem>> cells;
};

/// Describes the columns of a StandardItemModel. Each has only a title.
class StandardModelItemTraits : public FieldTraitsColumns<RCPtr<StandardModelItem>> {
  public:
    using Item = RCPtr<StandardModelItem>;

    std::vector<String> headers{String()};

    int columnCount() const override;
    String text(const Item& item, const ModelIndex& index, ValueRole role) const override;
    Variant data(const Item& item, const ModelIndex& index, ValueRole role) const override;
    bool setData(Item& item, const ModelIndex& index, ValueRole role, const Variant& value) override;
    int flags(const Item& item, const ModelIndex& index) const override;
    String headerText(int column) const override;
    Variant headerData(int column, ValueRole role) const override;
    bool showsIcon(const ModelIndex& index) const override;
};

/// A simple list or table that needs no row type of its own. It begins with one column without a title.
class StandardItemModel : public DequeModel<RCPtr<StandardModelItem>, StandardModelItemTraits> {
  public:
    /// Gives the table as many columns as there are titles.
    void setHeaders(std::vector<String> headers);

    int columnSpan(const ModelIndex& index) const override;
    int rowSpan(const ModelIndex& index) const override;
};

} // namespace quor
