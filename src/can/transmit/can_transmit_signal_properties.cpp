/*
 * Defines the properties with which a form shows and edits one CAN transmit signal.
 * `ColumnProperties::add` joins a getter and a setter of `CanTransmitSignal` to a policy, which
 * determines the editor, and takes title and help from the matching table column. Values are read
 * from and written to the signal's item through these functions, so the properties of one signal
 * stay consistent when one change affects several. The remaining functions supply the choice lists
 * and the check of identifiers.
 */
#include "can/transmit/can_transmit_signal_properties.h"

#include <utility>

#include "can/layout/dbc_identifier.h"
#include "can/transmit/can_transmit_signals_model.h"
#include "framework/base/translate.h"
#include "maths/units_editor.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/input_channel_property.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/editor_binding.h"
#include "widgets/properties/integer_policies.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/real_property_policy.h"

using quor::String;
using quor::translate;
using quor::units::UnitID;

namespace {

void appendTypeChoices(quor::ChoiceList<CanTransmitType>& choices, std::span<const CanTransmitType> types) {
    for (const CanTransmitType type : types) choices.emplace_back(canTransmitTypeName(type), type);
}

/// A label with as many lines as its text needs in the form's width.
class SummaryText final : public qwx::Label {
  public:
    explicit SummaryText(wxWindow* parent) : Label(parent) {
        SetFont(GetFont().Bold());
        SetSize({usualWidth, -1}); // the text is wrapped before the form sets the real width
        setWrapToWidth(true);
        Bind(wxEVT_SIZE, [this](wxSizeEvent& event) {
            event.Skip();
            // `std::exchange` stores the new width and returns the old one. Only a new width leads
            // to a new layout; reacting to heights as well could go on forever, because the layout
            // itself changes the height.
            if (std::exchange(formerWidth, event.GetSize().x) != event.GetSize().x) fitSoon();
        });
    }

    void setText(const String& text) {
        // The height is taken before the text changes, so the form is laid out again only if the
        // text needs more or fewer lines.
        const int height = GetMinHeight();
        // Without the escape, the label would take an "&" in the text as the mark of a shortcut
        // key.
        SetLabel(EscapeMnemonics(text));
        if (GetMinHeight() != height) fitSoon();
    }
    void setMultiple() { setText(translate("{Multiple}")); }

  private:
    // Waits until the current event is handled, so that the parent isn't laid out in the middle of
    // a size event. `FitInside` updates the scrollable area before `Layout` places the controls.
    void fitSoon() {
        CallAfter([this] {
            GetParent()->FitInside();
            GetParent()->Layout();
        });
    }

    // Also the initial `formerWidth`, so the first real width that differs from it triggers a
    // layout.
    static constexpr int usualWidth = 180;
    int formerWidth = usualWidth;
};

class SummaryPolicy : public quor::StringPropertyPolicy {
  public:
    wxWindow* createEditor(quor::Property& property, const quor::PropertyEditorContext& context, long) const {
        auto* const text = quor::takeEditor<SummaryText>(context);
        // The callback refers to the property and the control without owning them, so both must
        // exist whenever it runs. Nothing is written back from this editor.
        quor::followProperty(property, text, [&property, text] { text->setText(property.getStringValue()); });
        return text;
    }
};

/// Adds properties with the same names and descriptions as the table's columns.
struct ColumnProperties {
    using Signal = CanTransmitSignal;
    using Id = CanTransmitSignalsModel::ColumnId;

    Properties& set;
    const Signal signal;

    template <class Policy, class Get, class Put>
    auto add(Id id, Policy policy, Get get, Put put) const {
        using Value = std::invoke_result_t<Get, const Signal&>;
        // The lambdas hold copies of the signal, because this object exists only while the
        // properties are being defined. `std::invoke` lets callers pass member functions as well
        // as lambdas.
        const auto read = [of = signal, get] { return std::invoke(get, of); };
        const auto write = [of = signal, put](const Value& value) {
            // The setters of the signal don't check this themselves. A change to a read-only
            // message is dropped without an error.
            if (!of.isReadOnly()) std::invoke(put, of, value);
        };
        // The heading depends on the format of the message, so the same column can have different
        // texts in DBC and byte-aligned messages.
        const auto heading = CanTransmitSignalsModel::headingOf(id, signal.message().format());
        const String tip = heading.helpKey.empty() ? String() : quor::helpId(heading.helpKey.toUtf8()).tip;
        // The column's number serves as the property's name, which keeps it independent of the
        // translated title.
        const quor::PropertyDescription description(quor::toString(int(id)), heading.title, tip);
        const PropCategory category{translate("Signal Properties"), "signal", {}};
        return set.addAccessorProperty(quor::functionAccessor(read, write), std::move(policy),
                                       std::make_shared<PropInfo>(description, category));
    }

    void addContent(bool isAlone) const {
        using Source = InputChannelPolicy::Value;
        // The value combines the channel with the details of a lost one, so the editor can still
        // show what the signal used to refer to.
        add(
            Id::Channel, InputChannelPolicy(signal.item()->getSetup(), canTransmitSourceFilter),
            [](const Signal& of) {
                return Source(channelOfItem(of.sourceChannel()), of.lostSourceChannel());
            },
            [](const Signal& of, const Source& source) {
                of.setSourceChannel(source ? source->item() : nullptr);
            });
        // A typed name belongs to a single signal, so it is left out unless `isAlone` is set.
        if (isAlone)
            add(Id::Identifier, CanTransmitIdentifierPolicy(), &Signal::identifier, &Signal::setIdentifier);
        // The summary is derived from the other values, so its setter does nothing.
        add(Id::Summary, SummaryPolicy(), &Signal::summary, [](const Signal&, const String&) {});
        // Reads through `chosenTypeOf` so that the value is always one of the choices, and writes
        // through `changeType` so that a counter or CRC in a DBC message loses its channel.
        add(Id::Type, canTransmitTypeChoices(signal.isDbcSignal()), chosenTypeOf, &Signal::changeType);
    }

    void addPlace() const {
        // The upper limit is computed once, when the property is defined: with a capacity of 8
        // bytes, 63 for DBC signals and 7 for others.
        add(Id::Position, quor::BoundedIntPolicy(0, signal.lastPosition()), &Signal::position,
            &Signal::setPosition);
        if (!signal.isDbcSignal()) return;
        // The length can't be edited for a float or double, whose type fixes it. The condition is
        // a function, so it can follow a later change of the encoding.
        add(Id::BitLength, quor::BoundedIntPolicy(1, Signal::mostBits), &Signal::bitLength,
            &Signal::setBitLength)
            ->setEnabledWhen([of = signal] { return !of.isFloat(); });
        add(Id::Encoding, canTransmitEncodingChoices(), &Signal::dbcDataType, &Signal::setDbcDataType);
        add(Id::ByteOrder, canTransmitByteOrderChoices(), &Signal::byteOrder, &Signal::setByteOrder);
    }

    // The DBC pair and the inverse pair are two views of one stored scale, so editing either
    // changes both. A DBC factor of 0.5 with offset 10 appears as 2 and -20 in the other pair.
    void addScale() const {
        const quor::RealPropertyPolicy real;
        const qtr::UnitsPropertyPolicy units(signal.item()->getSetup().getUnitSystem());
        add(Id::DbcScalar, real, [](const Signal& of) { return of.scaling().factor; }, &Signal::setDbcFactor);
        add(Id::DbcOffset, real, [](const Signal& of) { return of.scaling().offset; }, &Signal::setDbcOffset);
        // Export units are stored as text, so they are converted to a `UnitID` and back for the
        // units editor.
        add(
            Id::ExportUnits, units, [](const Signal& of) { return UnitID::fromText(of.exportUnits()); },
            [](const Signal& of, const UnitID& id) { of.setExportUnits(id.toText()); });
        add(Id::Units, units, &Signal::units, &Signal::setUnits);
        add(
            Id::Scalar, real, [](const Signal& of) { return of.inverseScaling().factor; },
            &Signal::setInverseScalar);
        add(
            Id::Offset, real, [](const Signal& of) { return of.inverseScaling().offset; },
            &Signal::setInverseOffset);
    }
};

} // namespace

void defineCanTransmitSignalProperties(Properties& set, const quor::RCPtr<SetupItem>& item, bool isAlone) {
    // Needed only during this call, since the accessors keep their own copies of the signal.
    const ColumnProperties properties{set, CanTransmitSignal(item)};
    properties.addContent(isAlone);
    properties.addPlace();
    properties.addScale();
}

quor::ChoiceList<CanTransmitType> specialTypeChoices(bool isDbc) {
    quor::ChoiceList<CanTransmitType> choices;
    appendTypeChoices(choices, specialCanTransmitTypes());
    // Counters and CRCs are offered only in DBC messages; `isCounterOrCrc` is false in others.
    if (isDbc) appendTypeChoices(choices, counterAndCrcTypes());
    return choices;
}

quor::ChoicePolicy<CanTransmitType> canTransmitTypeChoices(bool isDbc) {
    quor::ChoiceList<CanTransmitType> choices;
    // In a DBC message, the encoding and length are properties of their own, so a single entry,
    // "Channel", stands for all numeric types and is stored as UInt8.
    if (isDbc)
        choices.emplace_back(translate("Channel"), CanTransmitType::UInt8);
    else
        appendTypeChoices(choices, numericCanTransmitTypes());
    std::ranges::copy(specialTypeChoices(isDbc), std::back_inserter(choices));
    return quor::ChoicePolicy<CanTransmitType>(choices, CanTransmitType::UInt8);
}

// The counterpart of the "Channel" entry: any DBC type that doesn't name its signal is reported as
// UInt8. Otherwise, a signal stored with another numeric type would have a value missing from the
// list.
CanTransmitType chosenTypeOf(const CanTransmitSignal& signal) {
    return signal.isDbcSignal() && !signal.isNamedByEncoding() ? CanTransmitType::UInt8 : signal.type();
}

quor::ChoicePolicy<CanDataType> canTransmitEncodingChoices() {
    const quor::ChoiceList<CanDataType> choices{{translate("Unsigned Integer"), CanDataType::Unsigned},
                                                {translate("Signed Integer"), CanDataType::Signed},
                                                {translate("Float"), CanDataType::Float},
                                                {translate("Double"), CanDataType::Double}};
    // The default agrees with `dbcDataType`, which returns Unsigned for a DBC signal without a
    // stored type.
    return quor::ChoicePolicy<CanDataType>(choices, CanDataType::Unsigned);
}

quor::ChoicePolicy<quor::CanEndian> canTransmitByteOrderChoices() {
    return quor::ChoicePolicy<quor::CanEndian>(
        quor::ChoiceList<quor::CanEndian>{{translate("Little Endian"), quor::CanEndian::Little},
                                          {translate("Big Endian"), quor::CanEndian::Big}});
}

// Must accept the same texts as `CanTransmitSignal::setIdentifier`, which throws for others. An
// empty text is acceptable because it removes the typed name.
qwx::ValidationState CanTransmitIdentifierValidator::validate(const String& text) const {
    return text.empty() || isDbcIdentifier(text) ? qwx::ValidationState::Acceptable
                                                 : qwx::ValidationState::Invalid;
}

wxWindow* CanTransmitIdentifierPolicy::createEditor(quor::Property& property,
                                                    const quor::PropertyEditorContext& context,
                                                    long style) const {
    auto* const edit = quor::takeEditor<qwx::TextEdit>(context, String(), style);
    // The validator is in place before the text control is bound to the property.
    edit->setValidator(new CanTransmitIdentifierValidator);
    quor::bindTextEdit(property, edit);
    return edit;
}
