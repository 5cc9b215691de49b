#include "gauges/gauge_copy_data.h"

#include <algorithm>
#include <map>
#include <ranges>

#include <wx/clipbrd.h>

#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/models/message_log.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/unique_name.h"
#include "setup/sensors/colour_gradient.h"
#include "setup/sensors/sensor_types.h"
#include "setup/store/item_uuid.h"
#include "setup/store/setup_item_adaptor.h"
#include "setup/store/store_tree_cursor.h"
#include "widgets/desktop/clipboard_formats.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

SetupItemAdaptor copyDataRoot(const Velmora5::Session& session) {
    return SetupItemAdaptor(session.root()).getItem(TID_COPY_DATA, 0);
}

/// The store's files have no check of their own.
uint32_t checksumOf(const Velmora5::Session& session) {
    return uint32_t(VM5_getTreeHashForTid(session.root(), TID_COPY_DATA));
}

std::vector<uint16_t> inputNumbersOf(const SetupItemAdaptor& gauge) {
    std::vector<uint16_t> numbers;
    for (const SetupItemAdaptor reference : gauge.childRange(TID_REFERENCE))
        numbers.push_back(reference.getValueOr<uint16_t>(VID_RID, 0));
    if (std::ranges::find(numbers, RID_CHANNEL) == numbers.end()) numbers.push_back(RID_CHANNEL);
    return numbers;
}

void copyStage(const SetupItem& stage, SetupItemAdaptor element) {
    element.insertValueT<uint16_t>(VID_OUTPUT_TYPE, stage.getTid());
    stage.copyInto(element.storeItem());
    if (const RCPtr<SetupItem> sensor = stage.getReference(RID_SENSOR)) {
        element.insertValueT<uint16_t>(VID_REF, sensor->getTid());
        sensor->copyInto(element.storeItem());
    }
}

void storeInputChains(const RCPtr<SetupItem>& owner, SetupItemAdaptor inputs) {
    for (const uint16_t number : inputNumbersOf(owner.get())) {
        SetupItemAdaptor input = inputs.appendItem(TID_GROUP);
        input.insertValueT<uint16_t>(VID_RID, number);
        const auto stages = InputModifierChain(owner, number).stages();
        for (const auto& stage : stages | std::views::reverse) copyStage(*stage, input.appendItem(TID_GROUP));
    }
    // The entries of its list, such as the lines of a graph, have inputs too.
    for (uint32_t index = 0; index < owner->itemCount(TID_GROUP); ++index)
        storeInputChains(owner->itemAt(TID_GROUP, index), inputs.appendItem(TID_USER_MODIFIER));
}

void copyGauge(Gauge& gauge, SetupItemAdaptor& group) {
    gauge.item()->copyInto(group.storeItem());
    storeInputChains(gauge.item(), group.appendItem(TID_USER_MODIFIER));
    if (const GaugeGroup* const members = gauge.asGroup())
        for (const auto& member : members->children()) copyGauge(*member, group);
}

/// Gives pasted gauges stages of their own.
class ChainRestorer {
  public:
    ChainRestorer(Setup& setup, SetupItemAdaptor copyData) : setup(setup), copyData(std::move(copyData)) {}

    void restoreInputChains(const RCPtr<SetupItem>& owner, const SetupItemAdaptor& inputs) {
        for (const SetupItemAdaptor input : inputs.childRange(TID_GROUP)) {
            const InputModifierChain chain(owner, input.getValueOr<uint16_t>(VID_RID, 0));
            // The last stage keeps its own reference, which leads to the source.
            InputModifierChain link = chain;
            for (const SetupItemAdaptor element : input.childRange(TID_GROUP)) {
                const auto copied = element.getItem(element.getValueOr<uint16_t>(VID_OUTPUT_TYPE, 0), 0);
                if (!copied) break;
                const RCPtr<SetupItem> stage = import(copied, chain.newStageName());
                restoreSensor(*stage, element);
                link.getOwner()->setReference(link.getNumber(), stage);
                link = {stage, RID_INPUT};
            }
        }
        for (uint32_t index = 0; index < owner->itemCount(TID_GROUP); ++index)
            if (const SetupItemAdaptor entryInputs = inputs.getItem(TID_USER_MODIFIER, index))
                restoreInputChains(owner->itemAt(TID_GROUP, index), entryInputs);
    }

  private:
    RCPtr<SetupItem> import(SetupItemAdaptor copied, const String& name) {
        // Its former name is another item's, whose references must not notice the copy.
        Velmora5::Session scratch;
        SetupItemAdaptor renamed(VM5_copyItem(copied.storeItem(), scratch.root()));
        renamed.setString(VID_NAME, name);
        if (renamed.hasValue(VID_UUID_STR)) renamed.setUtf8(VID_UUID_STR, newUuidText());
        return setup.getInfoItem()->appendCopyOf(renamed);
    }

    void restoreSensor(SetupItem& stage, const SetupItemAdaptor& element) {
        using Style = ColourGradient::Style;
        const auto tid = element.getValueOr<uint16_t>(VID_REF, 0);
        const SetupItemAdaptor copied = element.getItem(tid, 0);
        const RCPtr<SetupItem> first = setup.getInfoItem()->itemAt(tid, 0);
        if (tid == TID_COLOUR_GRADIENT) {
            const bool isNamed =
                stage.getValueOr<Style>(VID_COLOUR_GRADIENT, Style::Colour5) == Style::SharedPreset;
            if (isNamed ? bool(copied) : bool(first))
                stage.setReference(RID_SENSOR, isNamed ? gradientFor(copied) : first);
        } else if (first && isInstanceBoundSensorType(tid)) {
            stage.setReference(RID_SENSOR, first);
        } else if (copied) {
            const String name = stage.getString(VID_NAME);
            stage.setReference(
                RID_SENSOR,
                import(copied, makeUniqueName(setup, tid, {.prefix = name + ".", .baseName = name})));
        } else {
            stage.removeReference(RID_SENSOR);
        }
    }

    RCPtr<SetupItem> findGradient(const String& name) const {
        return setup.getInfoItem()->findLocalUtf8(TID_COLOUR_GRADIENT, VID_NAME, name.toUtf8());
    }

    RCPtr<SetupItem> gradientFor(const SetupItemAdaptor& copied) {
        const String name = copied.getString(VID_NAME);
        RCPtr<SetupItem>& gradient = gradients[name];
        if (gradient) return gradient;
        gradient = findGradient(name);
        if (!gradient)
            gradient = setup.getInfoItem()->appendCopyOf(copied);
        else if (!gradient->isEqual(copied))
            gradient = import(copied, freeGradientName(name));
        return gradient;
    }

    String freeGradientName(const String& name) const {
        for (int number = 2;; ++number) {
            const String numbered = name + " (" + quor::formatInteger(number) + ")";
            if (!findGradient(numbered) && !holdsGradient(copyData, numbered)) return numbered;
        }
    }

    static bool holdsGradient(const SetupItemAdaptor& top, const String& name) {
        for (Velmora5::StoreTreeCursor cursor(top.storeItem()); cursor.item(); cursor.next()) {
            const SetupItemAdaptor item(cursor.item());
            if (item.getTid() == TID_COLOUR_GRADIENT && item.getString(VID_NAME) == name) return true;
        }
        return false;
    }

    Setup& setup;
    const SetupItemAdaptor copyData;
    std::map<String, RCPtr<SetupItem>> gradients; // of the setup, by the names of the copied ones
};

/// Answers the first gauge of each group.
GaugeList createGauges(GaugeModel& model, const SetupItemAdaptor& copyData) {
    ChainRestorer chains(model.getSetup(), copyData);
    GaugeList outermost;
    for (const SetupItemAdaptor group : copyData.childRange(TID_GROUP)) {
        const size_t before = outermost.size();
        for (uint32_t index = 0; index < group.itemCount(TID_GAUGE); ++index) {
            // The chains come first, or the model would copy those of the original.
            const RCPtr<SetupItem> item = model.page().item()->appendCopyOf(group.getItem(TID_GAUGE, index));
            chains.restoreInputChains(item, group.getItem(TID_USER_MODIFIER, index));
            const std::shared_ptr<Gauge> gauge = model.pasteItem(*item);
            if (gauge && outermost.size() == before) outermost.push_back(gauge);
        }
    }
    return outermost;
}

bool refuseCopyData(const String& reason) {
    appLogError(reason);
    return false;
}

} // namespace

GaugeCopyData::GaugeCopyData(const GaugeList& gauges) {
    SetupItemAdaptor root = SetupItemAdaptor(session.root()).appendItem(TID_COPY_DATA);
    if (!root) throw quor::Exception(translate("Could not add TID_COPY_DATA: ") + session.lastErrorString());
    for (const auto& gauge : outermostGauges(gauges)) {
        SetupItemAdaptor group = root.appendItem(TID_GROUP);
        if (!group) throw quor::Exception(translate("Could not add group: ") + session.lastErrorString());
        group.insertValueT<uint32_t>(VID_INDEX_32, uint32_t(gauge->item()->indexInGroup()));
        copyGauge(*gauge, group);
    }
    regenerateVelmoraUuids();
}

void GaugeCopyData::regenerateVelmoraUuids() {
    UuidRemap remap;
    for (const SetupItemAdaptor group : copyDataRoot(session).childRange(TID_GROUP))
        for (const SetupItemAdaptor gauge : group.childRange(TID_GAUGE)) {
            updateItemUuid(gauge.storeItem(), remap);
            // Also where the group wasn't copied: the copy is no member of it.
            if (const auto parent = gauge.getItem(TID_XREF, 0).findReferenceItem(RID_PARENT_GROUP))
                updateItemUuid(parent.storeItem(), remap);
        }
}

GaugeList GaugeCopyData::paste(Gauge& target) {
    GaugeModel& model = target.model();
    regenerateVelmoraUuids();
    return runAsStep(model.getSetup(), translate("Paste Gauge(s)"), [&] {
        GaugeList gauges = createGauges(model, copyDataRoot(session));
        model.insertGauges(target.parent() ? quor::ModelDrop::After : quor::ModelDrop::Into, target, gauges);
        return gauges;
    });
}

wxDataFormat GaugeCopyData::format() {
    return wxDataFormat(L"GaugeCopyData-4927AC75E668");
}

std::unique_ptr<wxDataObject> GaugeCopyData::makeDataObject() const {
    SetupItemAdaptor(session.root()).insertValueT<uint32_t>(VID_INDEX_32, checksumOf(session));
    const std::vector<char> bytes = session.toBytes();
    auto data = std::make_unique<wxCustomDataObject>(format());
    data->SetData(bytes.size(), bytes.data());
    return data;
}

bool GaugeCopyData::loadFromDataObject(const wxDataObject& data) {
    if (!data.IsSupported(format())) return false;
    std::vector<char> bytes(data.GetDataSize(format()));
    if (!data.GetDataHere(format(), bytes.data()))
        return refuseCopyData(translate("Could not read buffer from data object"));
    Velmora5::Session loaded;
    if (loaded.openBytes(bytes) != VM5_ERROR_NONE)
        return refuseCopyData(translate("Velmora could not deserialize data object"));
    const uint32_t checksum = checksumOf(loaded);
    if (!copyDataRoot(loaded) ||
        SetupItemAdaptor(loaded.root()).getValueOr<uint32_t>(VID_INDEX_32, checksum) != checksum)
        return refuseCopyData(translate("Velmora data does not appear to be valid copy data"));
    session = std::move(loaded);
    return true;
}

bool GaugeCopyData::copyToClipboard() const {
    if (wxTheClipboard->IsOpened()) return false;
    const wxClipboardLocker clipboard;
    return !!clipboard && wxTheClipboard->SetData(makeDataObject().release());
}

bool GaugeCopyData::pasteFromClipboard() {
    if (wxTheClipboard->IsOpened()) return false;
    const wxClipboardLocker clipboard;
    qwx::requireClipboardOwnerAnswers();
    wxCustomDataObject data(format());
    return !!clipboard && wxTheClipboard->GetData(data) && loadFromDataObject(data);
}

bool GaugeCopyData::canPaste() {
    return qwx::ClipboardFormats::instance().contains(format());
}

void copyInputChains(Setup& target,
                     const std::vector<std::pair<RCPtr<SetupItem>, RCPtr<SetupItem>>>& copies) {
    const Velmora5::Session scratch;
    SetupItemAdaptor chains = SetupItemAdaptor(scratch.root()).appendItem(TID_COPY_DATA);
    for (const auto& [original, copy] : copies)
        storeInputChains(original, chains.appendItem(TID_USER_MODIFIER));
    ChainRestorer restorer(target, chains);
    for (uint32_t index = 0; index < copies.size(); ++index)
        restorer.restoreInputChains(copies[index].second, chains.getItem(TID_USER_MODIFIER, index));
}
