/*
 * Lists the properties of a form with check boxes and returns the ticked ones. The ticks are a set
 * of names shared by the column's functions, the dialog and a static map. A click changes the set
 * at once, and the result is found at the end by comparing the offered rows with it. The set
 * outlives the dialog, which is how the next one begins with the same ticks.
 */
#include "widgets/properties/property_selection_dialog.h"

#include <map>

#include "framework/base/translate.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/properties/property_clipboard.h"

namespace qwx {

using quor::Property;

namespace {

const wxSize usualSize(400, 640);

} // namespace

PropertySelectionTraits::PropertySelectionTraits(std::shared_ptr<PropertyNames> selected) {
    Column column;
    // The rows hold guarded pointers, which become null if a property is destroyed while the
    // dialog is open. Such a row has no label and no tick.
    column.textGetter = [](const auto& property) { return property ? property->getLabel() : quor::String(); };
    column.flagsGetter = [](const auto&) {
        return quor::ModelFlag::ReadOnlyCell | quor::ModelFlag::CheckBox;
    };
    column.bindCheck(
        [selected](const auto& property) {
            // Ticks are found by name and not by address, so they also apply to another form with
            // the same names. Two rows of the same name share one tick.
            return quor::Variant(property && selected->contains(property->getName().toUtf8()));
        },
        [selected](auto& property, const quor::Variant& ticked) {
            if (!property) return true;
            const std::string name = property->getName().toUtf8();
            if (ticked.toBool()) {
                selected->insert(name);
            } else {
                selected->erase(name);
            }
            return true;
        });
    columns.push_back(std::move(column));
}

PropertySelectionDialog::PropertySelectionDialog(wxWindow* parent, const quor::PropertyModel* properties,
                                                 std::shared_ptr<PropertyNames> selected)
    : Dialog(parent, quor::translate("Select Properties to Copy"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      selected(selected),
      offered(selected) {
    auto* const grid = new ModelGridAuto(this, wxVSCROLL | wxHSCROLL | wxBORDER_THEME);
    if (properties) addProperties(*properties);
    grid->setCellRenderer(new ModelTraitsRenderer(offered));
    grid->setModel(&offered);
    grid->setDeleteKeyEnabled(false);
    auto buttons = SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(createOkButton(this)).add(createCancelButton(this));
    auto rows = SizerChain::vertical();
    rows.add(grid, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(rows, usualSize, "PropertySelectionDialog/geometry");
}

/// Adds the form's properties that can be copied.
void PropertySelectionDialog::addProperties(const quor::PropertyModel& properties) {
    const auto add = [this](const quor::PropertyNode& node) {
        if (isCopied(*node.value)) offered.append(node.value.get());
    };
    for (int row = 0; row < properties.root()->childCount(); ++row) {
        const quor::PropertyNode& node = *properties.root()->child(row);
        if (!node.value->isCategory()) add(node);
        // Only the direct children of a top-level category are offered. Headings inside it are
        // left out together with what is below them.
        for (int child = 0; node.value->isCategory() && child < node.childCount(); ++child)
            if (!node.child(child)->value->isCategory()) add(*node.child(child));
    }
}

std::vector<Property*> PropertySelectionDialog::selectedProperties() const {
    std::vector<Property*> properties;
    // The set can have names from earlier forms, so the rows decide what is returned. The
    // resulting plain pointers don't keep the properties alive.
    for (const auto& property : offered.rows())
        if (property && selected->contains(property->getName().toUtf8()))
            properties.push_back(property.get());
    return properties;
}

std::vector<Property*> selectPropertiesToCopy(wxWindow* parent, const quor::PropertyModel* properties,
                                              const quor::String& clipboardId) {
    // The last ticks for each clipboard id.
    static std::map<quor::String, std::shared_ptr<PropertyNames>> ticks;
    // For a new id, the map creates a null pointer, which the next line replaces. The map is
    // static, so ticks last until the program ends.
    auto& selected = ticks[clipboardId];
    if (!selected) selected = std::make_shared<PropertyNames>();
    PropertySelectionDialog dialog(parent, properties, selected);
    return dialog.ShowModal() == wxID_OK ? dialog.selectedProperties() : std::vector<Property*>();
}

} // namespace qwx
