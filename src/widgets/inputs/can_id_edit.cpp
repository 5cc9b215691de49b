/*
 * Shows a CAN identifier as text beside a button for its kind, and turns typed text back into an
 * identifier. Typed text goes through `parse`, and a click on a button first finishes the typing.
 * Both then end in `setValueAndNotify`, which emits a signal only if `setValue` reports a change.
 * `setValue` is where the rules on extended and missing identifiers are applied, and it refreshes
 * the display. Signal handlers may destroy the control, so a guard is checked before members are
 * used again.
 */
#include "widgets/inputs/can_id_edit.h"

#include <algorithm>
#include <optional>
#include <utility>

#include <wx/sizer.h>
#include <wx/tooltip.h>

#include "framework/base/characters.h"
#include "framework/base/hex.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/settings_changed_event.h"
#include "widgets/windows/unread_text.h"
#include "widgets/windows/window_nesting.h"

namespace qwx {

using quor::CanId;
using quor::CanIdFormat;

namespace {

constexpr const char* hexSettingKey = "app/hex_can_ids";
constexpr uint32_t frameFlags = CanId::remoteRequestFlag | CanId::errorFlag;

// Null means that the user has never chosen. `canIdDisplayFormat` takes that as hexadecimal, while
// `onSettingsChanged` then leaves the control's format alone.
quor::Variant hexSetting() {
    return quor::appSettings().getValue(hexSettingKey, quor::Variant::null());
}

CanId asStandard(CanId id) {
    // Keeps the lowest 11 bits of the number and the frame flags, but drops the extended flag:
    // extended 0x18DAF110 becomes standard 0x110.
    return id.isNone() ? CanId() : CanId(id.bits() & (frameFlags | CanId::standardMask));
}

/// Adds "0x" to a text that can only be hexadecimal, such as "7E8".
quor::String withHexMark(const quor::String& text) {
    const auto isHexDigit = [](wchar_t character) { return quor::hexDigitValue(character).has_value(); };
    // "7E8" becomes "0x7E8". "120" has only decimal digits and stays decimal, and a text that
    // begins with "b" is left as it is.
    const bool isHex = !text.empty() && text[0] != 'b' && std::ranges::all_of(text.view(), isHexDigit) &&
                       !std::ranges::all_of(text.view(), quor::isDigit);
    return isHex ? "0x" + text : text;
}

bool isExtendedByChoice(CanId id) {
    // Such a number would fit a standard identifier too, so only the flag shows that it is
    // extended.
    return id.isExtended() && id.number() <= CanId::standardMask;
}

/// True if the text has eight digits, as extended identifiers usually have.
bool isWrittenAsExtended(const quor::String& text, CanIdFormat format) {
    const std::wstring_view digits = text.view();
    // Leading zeros count: "000007E8" is taken as extended, and so is "0x000007E8" with its ten
    // characters.
    return format != CanIdFormat::Decimal && digits.size() == (digits.starts_with(L"0x") ? 10 : 8);
}

quor::String kindLabel(CanId id) {
    return quor::translate(id.isNone() ? " - " : id.isExtended() ? " E " : " S ");
}

} // namespace

CanIdFormat canIdDisplayFormat() {
    const auto isHex = hexSetting();
    return isHex.isNull() || isHex.toBool() ? CanIdFormat::Hexadecimal : CanIdFormat::Decimal;
}

void setHexCanIds(bool isHex) {
    // An unset setting counts as hexadecimal, so turning that on then stores nothing and notifies
    // nobody.
    if (isHex == (canIdDisplayFormat() == CanIdFormat::Hexadecimal)) return;
    quor::appSettings().setValue(hexSettingKey, isHex);
    SettingsChangedEvent::broadcast();
}

CanIdEdit::CanIdEdit(wxWindow* parent, CanId value, CanIdFormat format, long style)
    : Panel(parent),
      id(value),
      lastExtended(value.isExtended() ? value : CanId::extended(value.number())),
      format(format),
      edit(new TextEdit(this, {}, style)),
      kindButton(new Button(this, kindLabel(value))),
      clearButton(new Button(this, FindThemedPng("delete"))) {
    kindButton->SetToolTip(quor::translate("ID: Standard (S) / Extended (E)"));
    clearButton->SetToolTip(quor::translate("Clear"));
    constexpr int padding = 8;
    const wxSize buttonSize(kindButton->GetTextExtent(kindButton->GetLabel()).x + padding,
                            guiFontLineHeight() + padding);
    for (auto* button : {kindButton, clearButton}) {
        button->SetMinSize(buttonSize);
        button->setAcceptsFocus(false); // so that Tab leads from the text box to the next field
    }
    const auto connect = [this](const Button& button, auto valueAfterwards) {
        button.clicked.connect(this, [this, valueAfterwards] {
            const quor::Guard self(this);
            // Takes over text that is still being typed, so that the click acts on the new
            // identifier. For the same reason `valueAfterwards` is a function that is called only
            // after this.
            edit->finish();
            if (self.isAlive()) setValueAndNotify(valueAfterwards());
        });
    };

    auto* row = new wxBoxSizer(wxHORIZONTAL);
    row->Add(edit, 1, wxEXPAND);
    row->Add(kindButton, 0, wxEXPAND);
    row->Add(clearButton, 0, wxEXPAND);
    // Stays hidden until `allowNone` is called.
    row->Hide(clearButton);
    SetSizerAndFit(row);

    connect(*clearButton, &CanId::none);
    if (edit->IsEditable()) {
        connect(*kindButton, [this] { return withOtherKind(); });
        edit->isComplete = [this](const quor::String& text) { return parse(text).has_value(); };
        edit->committed.connect(this, &CanIdEdit::onCommitted);
        edit->enterPressed.connect(this, &CanIdEdit::onEnter);
    } else {
        kindButton->Disable();
    }
    updateDisplay();
    Bind(EVT_SETTINGS_CHANGED, &CanIdEdit::onSettingsChanged, this);
}

CanId CanIdEdit::allowed(CanId value) const {
    if (!extendedAllowed) return asStandard(value);
    return value.isNone() && !noneAllowed ? CanId() : value;
}

bool CanIdEdit::setValue(CanId value) {
    value = allowed(value);
    // While several values were shown, even an equal identifier is a change, as it now applies to
    // all of them.
    const bool wasMultiple = std::exchange(multiple, false);
    if (value == id && !wasMultiple) return false;
    id = value;
    if (value.isExtended()) {
        // Remembers the full number for `withOtherKind`. After 0x18DAF110 is switched to standard
        // 0x110, the lowest bits still agree and it is kept. Entering 0x200 replaces it by
        // extended 0x200.
        lastExtended = value;
    } else if (!value.isNone() && value != asStandard(lastExtended)) {
        lastExtended = CanId::extended(value.number());
    }
    updateDisplay();
    return true;
}

void CanIdEdit::setValueAndNotify(CanId value) {
    if (setValue(value)) valueChanged.emit(id);
}

void CanIdEdit::setFormat(CanIdFormat newFormat) {
    if (std::exchange(format, newFormat) != newFormat) updateDisplay();
}

void CanIdEdit::allowNone() {
    noneAllowed = true;
    GetSizer()->Show(clearButton);
    Layout();
}

void CanIdEdit::disallowExtended() {
    extendedAllowed = false;
    GetSizer()->Hide(kindButton);
    Layout();
    // Sends the current identifier through `allowed`, which makes an extended one standard. No
    // signal is emitted.
    setValue(id);
}

void CanIdEdit::selectAll() {
    edit->SelectAll();
}

void CanIdEdit::setMultiple() {
    multiple = true;
    updateDisplay();
}

void CanIdEdit::DoSetToolTip(wxToolTip* tip) {
    Panel::DoSetToolTip(tip);
    shareToolTip(tip, {edit});
}

void CanIdEdit::updateDisplay() {
    edit->setText(id.isNone() ? quor::String() : formatCanId(id, format));
    if (multiple) edit->setMultiple();
    kindButton->SetLabel(kindLabel(multiple ? CanId::none() : id));
    // While "{Multiple}" is shown, a click would give the first object's number to all selected objects.
    kindButton->Enable(edit->IsEditable() && !multiple);
}

CanId CanIdEdit::withOtherKind() const {
    const CanId standard = asStandard(id);
    if (id.isExtended()) return standard;
    // Restores the remembered number if it belongs to this one, such as 0x18DAF110 for 0x110.
    // Otherwise only the extended flag is added.
    return asStandard(lastExtended) == standard ? lastExtended : CanId(standard.bits() | CanId::extendedFlag);
}

std::optional<CanId> CanIdEdit::parse(const quor::String& typed) const {
    if (typed.empty() && noneAllowed) return CanId::none();
    const quor::String text = format == CanIdFormat::Decimal ? withHexMark(typed) : typed;
    using enum quor::CanIdKind;
    // An identifier that is extended despite its small number stays so when another small number
    // is typed. While several values are shown, `id` stands for just one of them and has no say.
    const bool isExtended = (!multiple && isExtendedByChoice(id)) || isWrittenAsExtended(text, format);
    auto parsed = extendedAllowed && isExtended ? std::nullopt : parseCanId(text, Standard, format);
    // What can't be read as a standard identifier gets a second try as an extended one.
    if (!parsed && extendedAllowed) parsed = parseCanId(text, Extended, format);
    if (!parsed || id.isNone()) return parsed;
    // The frame flags of the former identifier are carried over to the typed one.
    return CanId(parsed->bits() | (id.bits() & frameFlags));
}

void CanIdEdit::onCommitted(const quor::String& text) {
    // Leaving the box without typing must not clear the identifiers of all selected objects.
    if (multiple && text.empty()) return;
    const quor::Guard self(this);
    if (const auto typed = parse(text)) {
        setValueAndNotify(*typed);
    } else {
        noteUnreadText(*edit, text);
    }
    // After unreadable text, this brings the former identifier back.
    if (self.isAlive()) updateDisplay(); // shows the identifier in its usual form
}

void CanIdEdit::onEnter(const quor::String& text) {
    const quor::Guard self(this);
    // Comes first, so that `entered` carries the new identifier. If the text was unreadable, it
    // carries the former one.
    onCommitted(text);
    if (self.isAlive()) entered.emit(id);
}

void CanIdEdit::onSettingsChanged(wxEvent& event) {
    event.Skip();
    if (!hexSetting().isNull()) setFormat(canIdDisplayFormat());
}

} // namespace qwx
