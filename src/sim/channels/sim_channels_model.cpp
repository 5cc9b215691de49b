/*
 * Lists the channels of a setup that pass the filter, gives the cells their texts, check boxes and
 * editors, and runs the waveforms. A rebuild makes or reuses the row objects. A change in a row
 * sets two flags, which the next waveform update and the next rebuild take up. Editors write to
 * the row through the edited cell, and values from outside come in as a map of names. Listeners
 * hear of a whole batch by one notification.
 */
#include "sim/channels/sim_channels_model.h"

#include <set>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/base/written_number.h"
#include "framework/services/help_ids.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/knob_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/cell_editors.h"

using quor::String;
using quor::Variant;
using quor::ModelFlag::CheckBox;

namespace {

using SimChannelPtr = std::shared_ptr<SimChannel>;

double numberOf(const SimChannel& channel) {
    return channel.value().tryDouble().value_or(0);
}

/// Connects the value of a channel with a knob.
class SimChannelsEditValue final : public qwx::EditValue {
  public:
    SimChannelsEditValue(SimChannelPtr channel, SimChannel::Range range,
                         const quor::FieldTraitsEditorParams& cell)
        : channel(std::move(channel)), range(range), cell(cell) {}

    void setText(const String& typed) override {
        if (typed == text()) return; // the text may be rounded
        if (const auto number = quor::writtenNumber(typed)) setValue(*number);
    }

    // Position 0 is the minimum and 1 the maximum: in a range from 10 to 50, 0.25 gives 10 + 0.25
    // * 40 = 20.
    void setPosition(double position) override { setValue(range.minimum + position * span()); }

    void setValue(double value) override {
        cell.write([&] { channel->setValue(value); });
    }

    String text() const override { return channel->valueText(); }
    double position() const override { return (value() - range.minimum) / span(); }
    double value() const override { return numberOf(*channel); }

    void step(int count) override {
        setValue(std::clamp(value() + count * buddyTraits().step, range.minimum, range.maximum));
    }

    qwx::BuddyTraits buddyTraits() const override {
        const uint64_t count = channel->valueCount();
        // There is one gap less than there are values: a span of 5 with 11 values gives steps of
        // 0.5. A count of 0 or 1 has no gap to divide by, so the step is 1, as it is for counts
        // above 999999.
        return {range.minimum, range.maximum, count >= 2 && count <= 999999 ? span() / double(count - 1) : 1};
    }

  private:
    double span() const { return range.maximum - range.minimum; }

    const SimChannelPtr channel;
    const SimChannel::Range range;
    const quor::EditedCell cell;
};

/// Makes a box with the channel's named values.
wxWindow* createValueChoice(const SimChannelPtr& channel, const quor::ChoiceList<Variant>& choices,
                            const quor::FieldTraitsEditorParams& cell) {
    // Looks up the channel's present value at each call. The result is -1, for no selection, if
    // the value isn't a number.
    const auto place = [=] {
        const Variant value = channel->value();
        return value.isNumber() ? quor::placeOf(choices, value) : -1;
    };
    auto* const box = new qwx::ComboBox(cell.parent);
    box->appendItems(quor::labelsOf(choices));
    box->setSelection(place());
    // Connected after the first selection is set, so that opening the editor writes nothing. If
    // the channel doesn't take the chosen value, the box goes back to what the channel holds. The
    // guard tells whether the box has outlived the write.
    box->indexSignal.connect(box, [=, edited = quor::EditedCell(cell)](int index) {
        if (index < 0 || index == place()) return;
        const quor::Guard editor(box);
        edited.write([&] { channel->setValue(choices[index].second); });
        if (editor.isAlive() && place() != index) box->setSelection(place());
    });
    return box;
}

// Tries the most specific editor first: named values, then Off and On, then a knob for a range,
// then a plain number. Returns null if the channel can't be set.
wxWindow* createValueEditor(const SimChannelPtr& channel, const quor::FieldTraitsEditorParams& cell) {
    if (!channel->isSettable()) return nullptr;
    if (const auto names = channel->valueList(); !names.empty())
        return createValueChoice(channel, names, cell);
    if (channel->isOnOff())
        return createValueChoice(channel, {{quor::translate("Off"), 0}, {quor::translate("On"), 1}}, cell);
    if (const auto range = channel->range()) {
        auto* const edit = new qwx::KnobEdit(cell.parent);
        edit->setEditValue(new SimChannelsEditValue(channel, *range, cell));
        edit->edit->SelectAll();
        return edit;
    }
    const double shown = numberOf(*channel);
    return quor::createDoubleEdit(cell, shown, [channel](double value) { channel->setValue(value); });
}

// Adapts a setter for a bool to a check handler that gets a Variant. If the value can't be read as
// a bool, the handler returns false and doesn't call the setter.
auto checkSetter(void (SimChannel::*set)(bool)) {
    return [set](SimChannelPtr row, const Variant& value) {
        const std::optional<bool> isOn = value.tryBool();
        if (isOn) (*row.*set)(*isOn);
        return isOn.has_value();
    };
}

} // namespace

// The columns must be added in the order of ColumnId, as addColumn numbers them by their position.
SimChannelsModelTraits::SimChannelsModelTraits() {
    Column& channel = addColumn("SimChannelsModel/Channel");
    channel.textGetter = &SimChannel::label;
    channel.secondTextGetter = &SimChannel::comment;
    channel.flags = CheckBox;
    channel.bindCheck(&SimChannel::isWatched, checkSetter(&SimChannel::setWatched));

    Column& value = addColumn("SimChannelsModel/Value");
    value.textGetter = &SimChannel::valueText;
    value.secondTextGetter = [](const SimChannelPtr&) { return String(); };
    value.editorFactory = createValueEditor;

    Column& waveform = addColumn("SimChannelsModel/Waveform");
    waveform.textGetter = &SimChannel::waveformTypeText;
    waveform.secondTextGetter = &SimChannel::formulaError;
    // A row without a waveform type gets no check box, as it has nothing to switch on.
    waveform.flagsGetter = [](const SimChannelPtr& row) {
        return quor::ModelFlag::OrdinaryCell | (row->waveform().type == WaveformType::None ? 0 : CheckBox);
    };
    waveform.bindCheck([](const SimChannelPtr& row) { return row->waveform().isActive(); },
                       checkSetter(&SimChannel::setWaveformEnabled));
}

SimChannelsModelTraits::Column& SimChannelsModelTraits::addColumn(const char* helpKey) {
    Column& column = columns.emplace_back();
    column.columnId = int(columns.size()) - 1;
    column.helpId = helpKey;
    column.text = quor::helpId(helpKey).title;
    return column;
}

void SimChannelsModel::rebuild(Setup& setup) {
    // Rows are found again by the address of their channel, so that selections and weak pointers
    // still match them. A row whose item is no longer valid is left out, so a channel at the same
    // address gets a new row.
    std::unordered_map<const Channel*, Row> before;
    for (const Row& row : rows())
        if (row->channel() && row->item()->isValid()) before[row->channel()] = row;

    const auto channels = setup.part<UnifiedChannelModel>().getChannelFilterModel(FilterWord::Outputs);
    Container listed;
    for (int index = 0; index < channels->rowCount(); ++index) {
        Channel* const channel = channels->getChannel(index);
        if (!channel || !filter.accepts(*channel)) continue;
        const auto kept = before.find(channel);
        listed.push_back(kept == before.end() ? createRow(*channel) : kept->second);
    }

    // Cleared before listeners are notified, so that a change they make counts for the next
    // rebuild. If the list is the same but a row has changed, assign doesn't run, and the
    // notification is sent here.
    const bool hasNews = std::exchange(haveRowsChanged, false);
    if (listed != rows()) {
        areActiveWaveformsStale = true;
        assign(std::move(listed));
    } else if (hasNews) {
        notifyChanged();
    }
}

SimChannelsModel::Row SimChannelsModel::createRow(Channel& channel) {
    const auto row = std::make_shared<SimChannel>(channel);
    row->changed.connect(this, [this] { areActiveWaveformsStale = haveRowsChanged = true; });
    return row;
}

bool SimChannelsModel::updateWaveforms(uint32_t time) {
    // The active rows are collected again after a change, not at each tick. The pointers are weak,
    // so a row that has gone since then is skipped.
    if (std::exchange(areActiveWaveformsStale, false)) {
        activeWaveforms.clear();
        for (const Row& row : rows())
            if (row->waveform().isActive()) activeWaveforms.push_back(row);
    }
    bool hasChanged = false;
    // The |= updates each active row, where || would stop at the first change.
    for (const auto& active : activeWaveforms)
        if (const Row row = active.lock()) hasChanged |= row->updateWaveform(time);
    if (hasChanged) notifyChanged();
    return hasChanged;
}

void SimChannelsModel::setChannelValues(const std::map<String, double>& values) {
    // Collected before any value is set, since isConverted has to know all the named channels.
    std::map<const SetupItem*, std::pair<SimChannel*, double>> named;
    for (const Row& row : rows())
        if (const auto found = row->channel() ? values.find(row->channel()->name()) : values.end();
            found != values.end())
            named[row->item().get()] = {row.get(), found->second};
    // Follows the chain of inputs until one is found that gets a value itself. If A is the input
    // of B and B that of C, and the values name A and C, then A is set and C is skipped. The set
    // of known items ends the walk if the inputs form a circle.
    const auto isConverted = [&](const SetupItem& channel) {
        std::set<const SetupItem*> known{&channel};
        for (auto input = channel.getReference(RID_INPUT); input && known.insert(input.get()).second;
             input = input->getReference(RID_INPUT))
            if (named.contains(input.get())) return true;
        return false;
    };
    for (const auto& [item, channel] : named)
        if (!isConverted(*item)) channel.first->setShownValue(channel.second);
    if (!named.empty()) notifyChanged();
}
