#pragma once

#include <memory>

#include "gauges/gauge.h"
#include "setup/store/session.h"

class wxDataFormat;
class wxDataObject;

/// Copied gauges in a store of their own, with everything that they need from their setup. They can be pasted
/// any number of times, also into other setups. The clipboard holds the bytes of that store.
///
/// The store has one item of TID_COPY_DATA, and below it a group for each outermost gauge. This group
/// contains the gauge and its members, and for each of them an item of TID_USER_MODIFIER with its inputs: see
/// gauges/gauge_resources.h. The root may have a checksum of everything, as VID_INDEX_32.
class GaugeCopyData {
  public:
    /// Copies gauges. A group is copied with its members. A member that is listed beside its group is copied
    /// only once. Throws a quor::Exception if the store refuses the data.
    explicit GaugeCopyData(const GaugeList& gauges = {});

    /// Adds new gauges in one undo step: in front of the target, or in front of all others if the target is
    /// the page's root. Returns the outermost ones. If this throws, the setup stays as it was.
    GaugeList paste(Gauge& target);

    static wxDataFormat format();
    std::unique_ptr<wxDataObject> makeDataObject() const;
    /// Returns false if the data have another format or are damaged. The object then keeps its gauges.
    /// Damaged data are also reported in the list of messages.
    bool loadFromDataObject(const wxDataObject& data);

    /// Returns false if the clipboard doesn't take the data.
    bool copyToClipboard() const;
    /// Calls `loadFromDataObject` for the clipboard. Waits for the program that owns the clipboard, and
    /// throws if it doesn't answer.
    bool pasteFromClipboard();
    /// True if the clipboard holds gauges. This never waits.
    static bool canPaste();

  private:
    void regenerateVelmoraUuids();

    Velmora5::Session session;
};
