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
    /// The view that edits the cell; may be null.
    ModelEditorHost* host = nullptr;
    /// True if the row doesn't exist yet. It is added when the editor writes its value into the model.
    bool addRow = false;
    /// How the editor aligns its text.
    Alignment alignment = Alignment::Left;
    /// The traits of the table. They live as long as its model.
    FieldTraits* traits = nullptr;
};

/// Describes one column of a table. `Item` is the type of the model's rows. All functions are optional.
template <class Item>
struct FieldTraitsColumn {
    using TextFunction = std::function<String(const Item&)>;
    using GetDataRoleFunction = std::function<Variant(const Item&)>;
    using SetDataRoleFunction = std::function<bool(Item&, const Variant&)>;

    String text;
    String helpId;
    /// A sample of the column's widest text.
    String sizeText;
    /// Identifies the column, wherever it stands in the table. -1 for none.
    int columnId = -1;
    /// The cells' flags besides those of an ordinary cell. Ignored if there is a `flagsGetter`.
    int flags = 0;
    /// Returns the title, in place of `text`.
    std::function<String()> headerTextGetter;

    /// Returns the cell's text. Without this function, the cell shows its value as text.
    TextFunction textGetter;
    /// Returns the cell's tool tip. Without this function, the tool tip is the cell's text.
    TextFunction secondTextGetter;
    std::function<int(const Item&)> flagsGetter;
    std::map<ValueRole, TextFunction> textRoleGetters;

    /// These read and write any role. If they return an empty value or false, the functions for single roles
    /// are called.
    std::function<Variant(const Item&, const ModelIndex&, ValueRole)> valueGetter;
    std::function<bool(Item&, const ModelIndex&, ValueRole, const Variant&)> valueSetter;
    std::function<Variant(ValueRole)> headerValueGetter;

    std::map<ValueRole, GetDataRoleFunction> roleGetters;
    std::map<ValueRole, SetDataRoleFunction> roleSetters;
    std::map<ValueRole, std::function<std::optional<ColourRgba>(const Item&)>> colourGetters;

    /// How the editors align their text. If empty, they align it like the view.
    std::optional<Alignment> alignment;
    bool showsIcon = false;
    /// Creates the editor of a cell. Returns null if the column can't be edited in this row.
    std::function<wxWindow*(Item&, const FieldTraitsEditorParams&)> editorFactory;
    /// Paints a cell. Returns false if the view is to paint it.
    std::function<bool(const Item&, const FieldTraitsDrawParams&)> drawCell;

    /// Sets the functions that read and write the state of the cells' check boxes.
    void bindCheck(GetDataRoleFunction getter, SetDataRoleFunction setter) {
        roleGetters[ValueRole::CheckState] = std::move(getter);
        roleSetters[ValueRole::CheckState] = std::move(setter);
    }
};

/// The part of a table's traits that doesn't depend on the type of the rows.
class FieldTraits {
  public:
    FieldTraits() = default;
    /// Not copyable, since the functions of most columns refer to the traits that hold them.
    FieldTraits(const FieldTraits&) = delete;
    FieldTraits& operator=(const FieldTraits&) = delete;
    virtual ~FieldTraits() = default;

    int invalidIndexFlags = ModelFlag::OrdinaryCell;
    /// The background of cells with `ModelFlag::Greyed`. The window that shows the table sets it.
    std::optional<ColourRgba> greyedColour;
    /// True while the editor of a cell writes its value.
    bool updating = false;
    /// True if an editor closes as soon as the user has confirmed a value.
    bool closeAfterEdit = false;
    /// Returns true if the table will use this editor again for the next edit.
    std::function<bool(const wxWindow*)> keepsEditor;
};

/// Reads and writes the cells of a table with the functions of their columns.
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

    /// Returns the header's title, its help id or the column's id, depending on the role.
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

/// Returns the text that is shown for a row of a simple type.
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

/// Describes a table with one column and no title. It shows the rows as texts, but sorts numbers as numbers.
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
