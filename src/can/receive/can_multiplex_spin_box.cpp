#include "can/receive/can_multiplex_spin_box.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include <wx/sizer.h>

#include "framework/base/numbers.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/several_values.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/editor_binding.h"

using quor::String;

namespace {

constexpr int64_t rankOfMultiplexor = -2;
constexpr int64_t rankOfPlainSignal = -1;
constexpr int64_t lastOfferedRank = 15;

CanMultiplexor multiplexOfRank(int64_t rank) {
    if (rank <= rankOfMultiplexor) return {CanMultiplexor::Mode::Multiplexor};
    if (rank == rankOfPlainSignal) return {};
    return CanMultiplexor::multiplexed(
        uint32_t(std::min<int64_t>(rank, std::numeric_limits<uint32_t>::max())));
}

} // namespace

int64_t multiplexRank(CanMultiplexor multiplex) {
    if (multiplex.mode == CanMultiplexor::Mode::Multiplexed) return multiplex.index;
    return multiplex.mode == CanMultiplexor::Mode::Multiplexor ? rankOfMultiplexor : rankOfPlainSignal;
}

CanMultiplexSpinBox::CanMultiplexSpinBox(wxWindow* parent, CanMultiplexor value, long style)
    : AbstractSpinBox(parent, CanMultiplexPropertyPolicy().toText(value), style), current(value) {
    auto* const button = new qwx::Button(this, FindThemedPng("drop-down"));
    button->setAcceptsFocus(false);
    button->clicked.connect(this, &CanMultiplexSpinBox::dropDown);
    GetSizer()->Add(button, 0, wxEXPAND);
}

void CanMultiplexSpinBox::setValue(CanMultiplexor value) {
    current = value;
    showText(CanMultiplexPropertyPolicy().toText(value));
}

void CanMultiplexSpinBox::setMultiple() {
    AbstractSpinBox::setMultiple();
    for (wxWindow* const child : GetChildren())
        if (auto* const text = dynamic_cast<qwx::TextEdit*>(child)) text->setMultiple();
}

void CanMultiplexSpinBox::choose(CanMultiplexor value) {
    const bool isChange = value != current || showsMultiple();
    setValue(value);
    if (isChange) valueChanged.emit(value);
}

bool CanMultiplexSpinBox::takeText(const String& text) {
    const std::optional<CanMultiplexor> typed = CanMultiplexPropertyPolicy().fromText(text);
    if (typed) choose(*typed);
    return typed.has_value();
}

void CanMultiplexSpinBox::step(int direction) {
    if (!refusesStep(*this)) choose(multiplexOfRank(multiplexRank(current) + direction));
}

void CanMultiplexSpinBox::dropDown() {
    const quor::Guard self(this);
    std::optional<CanMultiplexor> chosen;
    qwx::MenuPopup menu;
    const auto offer = [&](int64_t rank) {
        menu.append(multiplexOfRank(rank).text(), [&chosen, rank] { chosen = multiplexOfRank(rank); });
    };
    offer(rankOfPlainSignal);
    offer(rankOfMultiplexor);
    for (int64_t rank = 0; rank <= lastOfferedRank; ++rank) offer(rank);
    PopupMenu(&menu, 0, GetClientSize().y - 1);
    if (chosen && self.isAlive()) choose(*chosen);
}

String CanMultiplexPropertyPolicy::toText(CanMultiplexor value) const {
    return value.mode == CanMultiplexor::Mode::Multiplexed ? quor::formatInteger(value.index) : value.text();
}

std::optional<CanMultiplexor> CanMultiplexPropertyPolicy::fromText(const String& text) const {
    if (text.empty()) return CanMultiplexor();
    for (const int64_t rank : {rankOfPlainSignal, rankOfMultiplexor})
        if (text.CmpNoCase(multiplexOfRank(rank).text()) == 0) return multiplexOfRank(rank);
    const std::string typed = quor::lower(text.toUtf8());
    std::string_view value = quor::trimmed(typed);
    // DBC files write "M" for the multiplexor, and "m1" for the value 1.
    if (value == "m") return multiplexOfRank(rankOfMultiplexor);
    for (const std::string_view mark : {"m=", "m"})
        if (value.starts_with(mark)) {
            value.remove_prefix(mark.size());
            break;
        }
    const quor::NumberText number = quor::detectNumberBase(value);
    int64_t rank = 0;
    const char* const end = number.digits.data() + number.digits.size();
    const auto [last, error] =
        std::from_chars(number.digits.data(), end, rank, number.base ? number.base : 10);
    const bool isNumber = error == std::errc() && last == end;
    return isNumber ? std::optional(multiplexOfRank(rank)) : std::nullopt;
}

wxWindow* CanMultiplexPropertyPolicy::createEditor(quor::TypedProperty<CanMultiplexor>& property,
                                                   const quor::PropertyEditorContext& context,
                                                   long style) const {
    auto* const box = quor::takeEditor<CanMultiplexSpinBox>(context, CanMultiplexor(), style);
    quor::bindEditor(
        property, box, box->valueChanged, [&property, box] { box->setValue(property.getValue()); },
        [&property](CanMultiplexor value) { property.assignValue(value); });
    return box;
}
