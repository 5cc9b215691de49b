/*
 * Keeps the colours of an LED as rows and converts between rows, codes, names and swatches. The
 * property policy uses the list to turn text into codes and to fill the box of its editor. In a
 * table's cell, that box holds back the signal for selections by keys or the wheel until finish();
 * the signal then writes the code to the property.
 */
#include "features/leds/led_colour_model.h"

#include <climits>

#include "features/leds/led_rule_items.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "widgets/grid/gradient_cell_renderer.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/windows/typed_text.h"

namespace {

/// A box in a table's cell. A colour that is chosen by arrow keys or the mouse wheel is only stored when the
/// user confirms it or leaves the cell.
class CellColourBox final : public qwx::ModelComboBox, public qwx::TypedText {
  public:
    CellColourBox(wxWindow* parent, long style) : ModelComboBox(parent, style) {
        Bind(wxEVT_KILL_FOCUS, [this](wxFocusEvent& event) {
            // The signal from finish() may end the editing and delete this box, so `self` is asked
            // before the event goes on.
            const quor::Guard self(this);
            // An open popup can take the focus itself, which doesn't mean that the user left the
            // cell.
            if (!IsPopupShown()) finish();
            event.Skip(self.isAlive());
        });
        Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
            event.Skip();
            if (event.GetKeyCode() == WXK_ESCAPE) takeBack();
        });
    }

    void moveSelection(int distance) override {
        // Only the first step stores the index, so takeBack() returns to the start of a series:
        // from row 1 over 2 to 3, `former` stays 1.
        if (!former) former = selectedIndex();
        // Without the blocker, each step would reach the property through the binding of the
        // editor.
        const quor::SignalBlocker silence(indexSignal);
        ModelComboBox::moveSelection(distance);
    }
    bool Validate() override {
        const quor::Guard self(this);
        finish();
        return !self.isAlive() || ModelComboBox::Validate();
    }

    bool isUnfinished() const override { return former.has_value(); }
    void finish() override {
        // The exchange clears `former` before the signal, so a second finish(), such as on loss of
        // focus after Validate(), emits nothing.
        if (std::exchange(former, std::nullopt)) indexSignal.emit(selectedIndex());
    }
    void takeBack() override {
        const quor::SignalBlocker silence(indexSignal);
        if (former) setSelectedIndex(*std::exchange(former, std::nullopt));
    }

  private:
    std::optional<quor::ModelIndex> former;
};

} // namespace

LEDColourTraits::LEDColourTraits() {
    Column& name = columns.emplace_back();
    name.text = quor::translate("LED");
    name.textGetter = [](const LEDColour& colour) { return colour.name; };
}

void LEDColourModel::setLayout(const LedLayout& layout) {
    std::vector<LEDColour> colours;
    for (const LedColour& each : layout.colours) {
        // The code is the position in the layout, taken before the row is appended: the first
        // colour gets 0, the next 1.
        const auto code = uint16_t(colours.size());
        colours.push_back({each.name.text(), code, each.colour, isChannelColour(layout, code)});
    }
    assign(std::move(colours));
}

quor::ModelIndex LEDColourModel::indexOfCode(uint16_t code) const {
    // Searches for the code instead of using it as the row, as addColour() accepts entries with
    // codes of their own.
    const auto found = std::ranges::find(rows(), code, &LEDColour::code);
    return found == rows().end() ? quor::ModelIndex() : quor::ModelIndex(int(found - rows().begin()), 0);
}

LEDColour LEDColourModel::entryOfCode(uint16_t code) const {
    const quor::ModelIndex found = indexOfCode(code);
    return found.isValid() ? rowAt(found) : LEDColour();
}

std::optional<uint16_t> LEDColourModel::codeOfName(const quor::String& name) const {
    // Names are compared without regard to case and win over a reading as a colour.
    const auto found =
        std::ranges::find_if(rows(), [&](const LEDColour& row) { return name.IsSameAs(row.name, false); });
    if (found != rows().end()) return found->code;
    const std::optional<quor::ColourRgba> wanted = quor::colourFromString(name);
    std::optional<uint16_t> nearest;
    // Finds the least squared distance in RGB. For "#F00000", red (255, 0, 0) is 15 * 15 = 225
    // away and black 240 * 240 = 57600, so red wins. Of equally near rows the first is kept. Rows
    // without a fixed colour are skipped, and if the text isn't a colour, all are, which leaves
    // the result empty.
    for (int least = INT_MAX; const LEDColour& row : rows()) {
        if (!wanted || row.channelDriven) continue;
        const int red = row.rgba.red - wanted->red, green = row.rgba.green - wanted->green,
                  blue = row.rgba.blue - wanted->blue;
        const int distance = red * red + green * green + blue * blue;
        if (distance >= least) continue;
        least = distance;
        nearest = row.code;
    }
    return nearest;
}

uint16_t LEDColourModel::normalizeCode(uint16_t code) const {
    // With exactly two rows, any code but 0 becomes that of the last row: 5 becomes 1 in a list
    // made by setLayout(). Longer lists keep the code, even an unknown one.
    return rows().size() == 2 && code != 0 ? rows().back().code : code;
}

std::optional<qwx::Gradient> LEDColourModel::swatchOfRow(int row) const {
    if (row < 0 || row >= rowCount()) return std::nullopt;
    const LEDColour& colour = rows()[row];
    if (!colour.channelDriven) return qwx::Gradient(colour.rgba, colour.rgba);
    // A channel's colour isn't known here, so the swatch runs from red over green in the middle to
    // blue.
    qwx::Gradient rainbow(quor::ColourRgba{255, 0, 0}, quor::ColourRgba{0, 0, 255});
    rainbow.addStop(quor::ColourRgba{0, 255, 0}, 0.5);
    return rainbow;
}

quor::RCPtr<qwx::IGridCellRenderer> LEDColourModel::renderer() const {
    // Holds a guarded pointer instead of `this`: once the model is gone, the renderer gets no
    // gradient.
    return new qwx::GradientGridCellRenderer(
        [model = quor::GuardedPtr<const LEDColourModel>(this)](const qwx::GridCellRenderInfo& info) {
            return model ? model->swatchOfRow(info.row) : std::nullopt;
        });
}

qwx::ModelComboBox* LEDColourModel::createComboBox(wxWindow* parent, uint16_t code, bool isInCell,
                                                   long style) {
    auto* const box = isInCell ? new CellColourBox(parent, style) : new qwx::ModelComboBox(parent, style);
    box->setModel(this);
    box->setCellRenderer(renderer());
    box->setSelectedIndex(indexOfCode(code));
    return box;
}

std::optional<uint16_t> LEDColourPropertyPolicy::fromVariant(const quor::Variant& value) const {
    return uint16_t(value.toInt());
}

wxWindow* LEDColourPropertyPolicy::createEditor(quor::TypedProperty<uint16_t>& property,
                                                const quor::PropertyEditorContext& context,
                                                long style) const {
    qwx::ModelComboBox* const box =
        colours->createComboBox(context.parent, property.getValue(), context.isInCell, style);
    // The first function brings the property's value into the box, the second stores the user's
    // choice. Both share ownership of the list, but refer to the property, which must outlive the
    // binding.
    quor::bindEditor(
        property, box, box->indexSignal,
        [&property, box, list = colours] { box->setSelectedIndex(list->indexOfCode(property.getValue())); },
        [&property, list = colours](const quor::ModelIndex& chosen) {
            // An invalid index, as for a code without a row, must not overwrite the stored code.
            if (list->isValid(chosen)) property.assignValue(list->rowAt(chosen).code);
        });
    return box;
}

template class quor::Property2<uint16_t, LEDColourPropertyPolicy>;
