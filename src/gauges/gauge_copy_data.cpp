#include "gauges/gauge_copy_data.h"

#include <algorithm>
#include <iterator>

#include <wx/clipbrd.h>

#include "framework/base/translate.h"
#include "framework/models/message_log.h"
#include "gauges/copy_origin.h"
#include "gauges/gauge_features.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_resources.h"
#include "gauges/menu_triggers.h"
#include "gauges/page_number.h"
#include "gauges/page_scaling.h"
#include "gauges/read_logic_channels.h"
#include "setup/channels/channel_limits.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/store/item_uuid.h"
#include "setup/store/setup_item_adaptor.h"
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

void copyGauge(Gauge& gauge, SetupItemAdaptor& group) {
    gauge.item()->copyInto(group.storeItem());
    const SetupItemAdaptor copy = group.getItem(TID_GAUGE, group.itemCount(TID_GAUGE) - 1);
    labelChannelLimits(gauge.item()->storeItem(), copy);
    SetupItemAdaptor inputs = group.appendItem(TID_USER_MODIFIER);
    storeGaugeResources(gauge.item(), inputs, group.getParent());
    for (const double value : GaugeModel::triedValues(gauge))
        inputs.appendItem(TID_SCALAR).insertValueT<double>(VID_DOUBLE, value);
    storeLogicChannels(gauge.item(), group.getParent());
    if (const GaugeGroup* const members = gauge.asGroup())
        for (const auto& member : members->children()) copyGauge(*member, group);
}

std::vector<double> triedValuesIn(const SetupItemAdaptor& inputs) {
    std::vector<double> values;
    for (const SetupItemAdaptor value : inputs.childRange(TID_SCALAR))
        values.push_back(value.getValueOr<double>(VID_DOUBLE, 0));
    return values;
}

/// Answers the first gauge of each group.
GaugeList createGauges(GaugeModel& model, const SetupItemAdaptor& copyData, bool isScaled) {
    GaugeResourceRestorer resources(model.getSetup(), copyData);
    GaugeList outermost;
    for (const SetupItemAdaptor group : copyData.childRange(TID_GROUP)) {
        const size_t before = outermost.size();
        for (uint32_t index = 0; index < group.itemCount(TID_GAUGE); ++index) {
            // The resources come first, or the model would measure without fonts, and copy the original's
            // chains.
            const RCPtr<SetupItem> item = model.page().item()->appendCopyOf(group.getItem(TID_GAUGE, index));
            const SetupItemAdaptor inputs = group.getItem(TID_USER_MODIFIER, index);
            resources.restore(item, inputs);
            const std::shared_ptr<Gauge> gauge = model.pasteItem(*item);
            if (gauge) GaugeModel::tryValues(*gauge, triedValuesIn(inputs));
            if (gauge && isScaled) noteScaledGauge(*gauge);
            if (gauge && outermost.size() == before) outermost.push_back(gauge);
        }
    }
    return outermost;
}

/// What comes from another display is scaled as its whole page would be. Answers whether it had to be.
bool fitInto(const SetupItemAdaptor& copyData, const DisplayTypeInfo& display) {
    const PageScaling scaling(displayTypeInfo(copyData.getValueOr<uint16_t>(VID_DISPLAY_TYPE, display.id)),
                              display);
    if (!scaling) return false;
    std::vector<SetupItemAdaptor> gauges;
    for (const SetupItemAdaptor group : copyData.childRange(TID_GROUP))
        for (const SetupItemAdaptor gauge : group.childRange(TID_GAUGE)) gauges.push_back(gauge);
    scaleGaugeResources(copyData, scaling);
    scaleGauges(gauges, scaling);
    return true;
}

/// A page has one number: its own.
void fitPageNumber(const SetupItemAdaptor& copyData, const GaugePage& page) {
    const DisplayTypeInfo& display = page.getSetup().getDisplayType();
    const wxSize screen = pageSizeOf(display);
    const auto hasOwn = [&] {
        return std::ranges::any_of(page.item()->getGroup(TID_GAUGE)->items(), [&](const auto& gauge) {
            return isPageNumber(gauge.get(), screen, page.number());
        });
    };
    for (SetupItemAdaptor group : copyData.childRange(TID_GROUP)) {
        const auto number = group.getValueTP<uint16_t>(VID_IDNUM);
        if (!number) continue;
        if (page.number() <= display.nScreens && !hasOwn())
            return renumberText(group, screen, *number, page.number());
        return group.remove();
    }
}

bool refuseCopyData(const String& reason) {
    appLogError(reason);
    return false;
}

} // namespace

GaugeCopyData::GaugeCopyData(const GaugeList& gauges) {
    SetupItemAdaptor root = SetupItemAdaptor(session.root()).appendItem(TID_COPY_DATA);
    if (!root) throw quor::Exception(translate("Could not add TID_COPY_DATA: ") + session.lastErrorString());
    if (!gauges.empty()) {
        root.insertValueT<uint16_t>(VID_DISPLAY_TYPE, gauges.front()->displayType().id);
        labelOrigin(gauges.front()->model().getSetup(), root);
    }
    // Whatever the user has clicked first: what covers another gauge does so in the copy, too.
    GaugeList outermost = outermostGauges(gauges);
    std::ranges::sort(outermost, {}, &Gauge::depthOrder);
    for (const auto& gauge : outermost) {
        SetupItemAdaptor group = root.appendItem(TID_GROUP);
        if (!group) throw quor::Exception(translate("Could not add group: ") + session.lastErrorString());
        group.insertValueT<uint32_t>(VID_INDEX_32, uint32_t(gauge->item()->indexInGroup()));
        const uint16_t page = gauge->model().page().number();
        if (outermost.size() > 1 && isPageNumber(gauge->item().get(), pageSizeOf(gauge->displayType()), page))
            group.insertValueT<uint16_t>(VID_IDNUM, page);
        copyGauge(*gauge, group);
    }
    bool hasMenus = false;
    for (const SetupItemAdaptor group : root.childRange(TID_GROUP)) hasMenus |= hasMenu(group);
    if (hasMenus) storeMenuTriggers(*gauges.front()->model().page().item(), root);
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
    Velmora5::Session fitted; // another display may want the originals, too
    if (fitted.openBytes(session.toBytes()) != VM5_ERROR_NONE)
        throw quor::Exception(fitted.lastErrorString());
    const bool isScaled = fitInto(copyDataRoot(fitted), model.getSetup().getDisplayType());
    fitPageNumber(copyDataRoot(fitted), model.page());
    return runAsStep(model.getSetup(), translate("Paste Gauge(s)"), [&] {
        GaugeList gauges = createGauges(model, copyDataRoot(fitted), isScaled);
        restoreMenuTriggers(*model.page().item(), copyDataRoot(fitted));
        model.insertGauges(target.parent() ? quor::ModelDrop::After : quor::ModelDrop::Into, target, gauges);
        return gauges;
    });
}

quor::StringList GaugeCopyData::lossesIn(const Setup& setup) const {
    const SetupItemAdaptor root = copyDataRoot(session);
    const DisplayTypeInfo& display = setup.getDisplayType();
    GaugeLosses losses(displayTypeInfo(root.getValueOr<uint16_t>(VID_DISPLAY_TYPE, display.id)), display);
    for (const SetupItemAdaptor group : root.childRange(TID_GROUP)) losses.addAll(group);
    losses.addGraphics(root);
    quor::StringList texts = losses.texts();
    if (!isFromSetup(root, setup))
        std::ranges::move(changedLogicChannels(root, setup), std::back_inserter(texts));
    return texts;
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
