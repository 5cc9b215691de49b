#pragma once

#include <functional>
#include <map>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "framework/models/model.h"
#include "framework/models/model_editor_factory.h"

namespace quor {

class FieldTraits;

/// The cell for which a column's editor is made.
struct FieldTraitsEditorParams {
    Model* model = nullptr;
    wxWindow* parent = nullptr;
    ModelIndex index;
    ModelEditorStyle style;
    /// May be null.
    ModelEditorHost* host = nullptr;
    /// The row doesn't exist yet: it is made when the editor writes its value into the model.
    bool addRow = false;
    /// Of the editor's text.
    Alignment alignment = Alignment::Left;
    /// Of the table, which live as long as its model.
    FieldTraits* traits = nullptr;
};

/// One column of a table as data. Item is what the model keeps for a row; what isn't set has no answer.
template <class Item>
struct FieldTraitsColumn {
    using TextFunction = std::function<String(const Item&)>;
    using GetDataRoleFunction = std::function<Variant(const Item&)>;
    using SetDataRoleFunction = std::function<bool(Item&, const Variant&)>;

    String text;
    /// The header's help id.
    String helpId;
    /// As wide as the widest text that is expected in the column.
    String sizeText;
    /// The table's own number for the column, whatever its place.
    int columnId = -1;
    /// Added to those of an ordinary cell, unless there is a `flagsGetter`.
    int flags = 0;
    /// Answers instead of `text`.
    std::function<String()> headerTextGetter;

    /// Without it, the cell shows the text of its value.
    TextFunction textGetter;
    /// Without it, the second text is the first one.
    TextFunction secondTextGetter;
    std::function<int(const Item&)> flagsGetter;
    std::map<ValueRole, TextFunction> textRoleGetters;

    /// These are asked before the functions for single roles.
    std::function<Variant(const Item&, const ModelIndex&, ValueRole)> valueGetter;
    std::function<bool(Item&, const ModelIndex&, ValueRole, const Variant&)> valueSetter;
    std::function<Variant(ValueRole)> headerValueGetter;

    std::map<ValueRole, GetDataRoleFunction> roleGetters;
    std::map<ValueRole, SetDataRoleFunction> roleSetters;
    std::map<ValueRole, std::function<std::optional<ColourRgba>(const Item&)>> colourGetters;

    /// Of an editor's text. Without one it follows the view.
    std::optional<Alignment> alignment;
    bool showsIcon = false;
    /// Makes the editor of a cell, or null for a row in which the column can't be edited.
    std::function<wxWindow*(Item&, const FieldTraitsEditorParams&)> editorFactory;
    /// Paints a cell; false leaves it to the view.
    std::function<bool(const Item&, const FieldTraitsDrawParams&)> drawCell;

    /// Makes the cells check boxes' states: reads and writes `ValueRole::CheckState`.
    void bindValue(GetDataRoleFunction getter, SetDataRoleFunction setter) {
        roleGetters[ValueRole::CheckState] = std::move(getter);
        roleSetters[ValueRole::CheckState] = std::move(setter);
    }
};

/// What the traits of all tables share, whatever their rows are.
class FieldTraits {
  public:
    FieldTraits() = default;
    /// Columns mostly refer to the traits that hold them.
    FieldTraits(const FieldTraits&) = delete;
    FieldTraits& operator=(const FieldTraits&) = delete;
    virtual ~FieldTraits() = default;

    int invalidIndexFlags = ModelFlag::OrdinaryCell;
    /// The background of cells with `ModelFlag::Greyed`. Whoever shows the table knows it.
    std::optional<ColourRgba> greyedColour;
    /// Whether a cell's editor is just writing its value.
    bool updating = false;
    /// Whether the edit ends once the user has confirmed a value.
    bool closeAfterEdit = false;
    /// Tells of an editor whether the table uses it again for the next edit.
    std::function<bool(const wxWindow*)> keepsEditor;
};

/// The columns of a table, and what they say about its cells. Tables that answer in other ways override that.
template <class Item>
class FieldTraitsColumns : public FieldTraits {
  public:
    using Column = FieldTraitsColumn<Item>;

    std::vector<Column> columns;

    const Column* columnAt(int column) const {
        return column >= 0 && column < int(columns.size()) ? &columns[column] : nullptr;
    }
    virtual int columnCount() const { return int(columns.size()); }

    virtual String text(const Item& item, const ModelIndex& index, ValueRole role) const {
        const Column* column = columnAt(index.column());
        if (!column) return {};
        if (role == ValueRole::SecondText && column->secondTextGetter) return column->secondTextGetter(item);
        if (role == ValueRole::Text || role == ValueRole::SecondText) {
            return column->textGetter ? column->textGetter(item)
                                      : data(item, index, ValueRole::Value).toString();
        }
        const auto getter = column->textRoleGetters.find(role);
        return getter == column->textRoleGetters.end() ? String() : getter->second(item);
    }

    virtual Variant data(const Item& item, const ModelIndex& index, ValueRole role) const {
        const Column* column = columnAt(index.column());
        if (column && column->valueGetter) {
            Variant value = column->valueGetter(item, index, role);
            if (!value.isEmpty()) return value;
        }
        if (column) {
            const auto getter = column->roleGetters.find(role);
            if (getter != column->roleGetters.end()) return getter->second(item);
        }
        return columnIdFor(role, column);
    }

    virtual bool setData(Item& item, const ModelIndex& index, ValueRole role, const Variant& value) {
        const Column* column = columnAt(index.column());
        if (!column) return false;
        if (column->valueSetter && column->valueSetter(item, index, role, value)) return true;
        const auto setter = column->roleSetters.find(role);
        return setter != column->roleSetters.end() && setter->second(item, value);
    }

    virtual int flags(const Item& item, const ModelIndex& index) const {
        const Column* column = columnAt(index.column());
        if (!column) return ModelFlag::OrdinaryCell;
        return column->flagsGetter ? column->flagsGetter(item) : column->flags | ModelFlag::OrdinaryCell;
    }

    virtual std::optional<ColourRgba> colour(const Item& item, const ModelIndex& index,
                                             ValueRole role) const {
        if (const Column* column = columnAt(index.column())) {
            const auto getter = column->colourGetters.find(role);
            if (getter != column->colourGetters.end()) return getter->second(item);
        }
        const bool isGreyed =
            role == ValueRole::BackgroundColour && greyedColour && flags(item, index) & ModelFlag::Greyed;
        return isGreyed ? greyedColour : std::nullopt;
    }

    virtual String headerText(int number) const {
        const Column* column = columnAt(number);
        if (!column) return {};
        return column->headerTextGetter ? column->headerTextGetter() : column->text;
    }

    virtual Variant headerData(int number, ValueRole role) const {
        const Column* column = columnAt(number);
        if (column && column->headerValueGetter) {
            Variant value = column->headerValueGetter(role);
            if (!value.isEmpty()) return value;
        }
        return columnIdFor(role, column);
    }

    /// What a view shows in the header: the title, the help id and the column's number.
    virtual Variant headerValue(int number, ValueRole role) const {
        if (role == ValueRole::Text) return headerText(number);
        const Column* column = columnAt(number);
        if (role == ValueRole::SecondText && column) return column->helpId;
        return columnIdFor(role, column);
    }

    virtual bool showsIcon(const ModelIndex& index) const {
        const Column* column = columnAt(index.column());
        return column && column->showsIcon;
    }

    virtual bool drawCell(const Item& item, const ModelIndex& index,
                          const FieldTraitsDrawParams& params) const {
        const Column* column = columnAt(index.column());
        return column && column->drawCell && column->drawCell(item, params);
    }

    virtual wxWindow* createEditor(Item& item, FieldTraitsEditorParams params) {
        const Column* column = columnAt(params.index.column());
        if (!column || !column->editorFactory) return nullptr;
        params.traits = this;
        params.alignment = column->alignment.value_or(params.style.horizontal);
        return column->editorFactory(item, params);
    }

  private:
    static Variant columnIdFor(ValueRole role, const Column* column) {
        return role == ValueRole::ColumnId ? Variant(column ? column->columnId : -1) : Variant();
    }
};

/// The text by which a plain row is shown.
inline String displayText(const String& row) {
    return row;
}
inline String displayText(int row) {
    return formatInteger(row);
}
inline String displayText(unsigned row) {
    return formatInteger(row);
}
template <class Data>
String displayText(const std::pair<String, Data>& row) {
    return row.first;
}

/// One column without a title that shows the rows' own texts. Numbers are sorted as numbers.
template <class Item>
class StandardFieldTraits : public FieldTraitsColumns<Item> {
  public:
    StandardFieldTraits() {
        auto& column = this->columns.emplace_back();
        column.textGetter = [](const Item& item) { return displayText(item); };
        if constexpr (std::is_arithmetic_v<Item>) {
            column.roleGetters[ValueRole::SortKey] = [](const Item& item) { return Variant(item); };
        }
    }
};

} // namespace quor
