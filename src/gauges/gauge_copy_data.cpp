/*
 * Keeps copied gauges in a session of their own, and carries them through the clipboard and into a
 * setup. The constructor fills the session; makeDataObject and loadFromDataObject turn it into
 * bytes with a checksum and back. paste gives the items new uuids, fits a second session to the
 * target's display, and creates the gauges from that one inside one step. Copying and creating
 * share one layout: in each group, the gauge with index n belongs to the TID_USER_MODIFIER with
 * index n, which holds its inputs.
 */
#include "gauges/gauge_copy_data.h"

#include <algorithm>

#include <wx/clipbrd.h>

#include "framework/base/translate.h"
#include "framework/models/message_log.h"
#include "gauges/gauge_features.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_resources.h"
#include "gauges/page_scaling.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/inputs_elsewhere.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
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

bool isCopyData(const SetupItemAdaptor& root) {
    for (const SetupItemAdaptor selector : root.childRange(TID_BITMAP_SEL))
        if (!selector.getItem(TID_OUTPUT, 0) || !selector.getItem(TID_BITMAP_SEL, 0)) return false;
    return bool(root);
}

// Covers only the TID_COPY_DATA tree. The checksum itself is stored beside that tree, at the
// session's root, so storing it doesn't change it.
uint32_t checksumOf(const Velmora5::Session& session) {
    return uint32_t(VM5_getTreeHashForTid(session.root(), TID_COPY_DATA));
}

// Appends a gauge before its members, and one TID_USER_MODIFIER for each gauge, whatever its
// inputs are. createGauges pairs the two by index and takes the first gauge as the outermost, so
// both rules must hold.
void copyGauge(Gauge& gauge, SetupItemAdaptor& group) {
    gauge.item()->copyInto(group.storeItem());
    SetupItemAdaptor inputs = group.appendItem(TID_USER_MODIFIER);
    storeGaugeResources(gauge.item(), inputs, group.getParent());
    if (const GaugeGroup* const members = gauge.asGroup())
        for (const auto& member : members->children()) copyGauge(*member, group);
}

/// Creates the copied gauges, and returns the first one of each group.
GaugeList createGauges(GaugeModel& model, const SetupItemAdaptor& copyData) {
    GaugeResourceRestorer resources(model.getSetup(), copyData);
    GaugeList outermost;
    for (const SetupItemAdaptor group : copyData.childRange(TID_GROUP)) {
        // The first gauge of a group that loads is taken as the outermost one. Its members follow
        // in the same list, and are left out of the result because the size has grown by then.
        const size_t before = outermost.size();
        for (uint32_t index = 0; index < group.itemCount(TID_GAUGE); ++index) {
            // The fonts must be restored before the gauge is loaded, since loading measures texts.
            const RCPtr<SetupItem> item = model.page().item()->appendCopyOf(group.getItem(TID_GAUGE, index));
            resources.restore(item, group.getItem(TID_USER_MODIFIER, index));
            const std::shared_ptr<Gauge> gauge = model.pasteItem(*item);
            if (gauge && outermost.size() == before) outermost.push_back(gauge);
        }
    }
    return outermost;
}

/// Scales copies from another display like whole pages.
void fitInto(const SetupItemAdaptor& copyData, const DisplayTypeInfo& display) {
    // Copy data without a display type count as made for the target, so origin and display are
    // then the same.
    const DisplayTypeInfo& origin =
        displayTypeInfo(copyData.getValueOr<uint16_t>(VID_DISPLAY_TYPE, display.id));
    for (const SetupItemAdaptor group : copyData.childRange(TID_GROUP))
        convertColourModes(group, origin, display);
    leaveOtherInputs(copyData, origin, display);
    const PageScaling scaling(origin, display);
    // The colour modes and inputs are converted before this return, since they may differ between
    // displays that need no scaling.
    if (!scaling) return;
    std::vector<SetupItemAdaptor> gauges;
    for (const SetupItemAdaptor group : copyData.childRange(TID_GROUP))
        for (const SetupItemAdaptor gauge : group.childRange(TID_GAUGE)) gauges.push_back(gauge);
    scaleGaugeResources(copyData, scaling);
    scaleGauges(gauges, scaling);
}

bool refuseCopyData(const String& reason) {
    appLogError(reason);
    return false;
}

} // namespace

GaugeCopyData::GaugeCopyData(const GaugeList& gauges) {
    SetupItemAdaptor root = SetupItemAdaptor(session.root()).appendItem(TID_COPY_DATA);
    if (!root) throw quor::Exception(translate("Could not add TID_COPY_DATA: ") + session.lastErrorString());
    if (!gauges.empty()) root.insertValueT<uint16_t>(VID_DISPLAY_TYPE, gauges.front()->displayType().id);
    // Sorted by depth, so that the same gauges lie in front in the copy.
    GaugeList outermost = outermostGauges(gauges);
    std::ranges::sort(outermost, {}, &Gauge::depthOrder);
    for (const auto& gauge : outermost) {
        SetupItemAdaptor group = root.appendItem(TID_GROUP);
        if (!group) throw quor::Exception(translate("Could not add group: ") + session.lastErrorString());
        // The same id serves two purposes: here it holds the gauge's place in its group, at the
        // session's root the checksum.
        group.insertValueT<uint32_t>(VID_INDEX_32, uint32_t(gauge->item()->indexInGroup()));
        copyGauge(*gauge, group);
    }
    regenerateVelmoraUuids();
}

// One remap serves all gauges, so that a group and the references of its members to it get the
// same new uuid. With a remap for each gauge, the copied members would lose their group.
void GaugeCopyData::regenerateVelmoraUuids() {
    UuidRemap remap;
    for (const SetupItemAdaptor group : copyDataRoot(session).childRange(TID_GROUP))
        for (const SetupItemAdaptor gauge : group.childRange(TID_GAUGE)) {
            updateItemUuid(gauge.storeItem(), remap);
            // Without a new reference, the copy would become a member of the original's group.
            if (const auto parent = gauge.getItem(TID_XREF, 0).findReferenceItem(RID_PARENT_GROUP))
                updateItemUuid(parent.storeItem(), remap);
        }
}

GaugeList GaugeCopyData::paste(Gauge& target) {
    GaugeModel& model = target.model();
    // Runs for each paste, so that a second paste of the same data doesn't repeat the uuids of the
    // first.
    regenerateVelmoraUuids();
    Velmora5::Session fitted; // a copy: `session` may be pasted again
    if (fitted.openBytes(session.toBytes()) != VM5_ERROR_NONE)
        throw quor::Exception(fitted.lastErrorString());
    // Done before the step is opened, so an error up to here leaves the target's setup untouched.
    fitInto(copyDataRoot(fitted), model.getSetup().getDisplayType());
    return runAsStep(model.getSetup(), translate("Paste Gauge(s)"), [&] {
        GaugeList gauges = createGauges(model, copyDataRoot(fitted));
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
    if (!isCopyData(copyDataRoot(loaded)) ||
        SetupItemAdaptor(loaded.root()).getValueOr<uint32_t>(VID_INDEX_32, checksum) != checksum)
        return refuseCopyData(translate("Velmora data does not appear to be valid copy data"));
    session = std::move(loaded);
    return true;
}

bool GaugeCopyData::copyToClipboard() const {
    // wxClipboardLocker opens the clipboard, which must not be open already, and closes it at the
    // end. SetData takes ownership of the object, hence the release.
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

// Looks only for the format. loadFromDataObject may still refuse the bytes, so callers must heed
// the result of pasteFromClipboard.
bool GaugeCopyData::canPaste() {
    return qwx::ClipboardFormats::instance().contains(format());
}
