#pragma once

#include <memory>

#include "gauges/gauge.h"
#include "setup/store/session.h"

class wxDataFormat;
class wxDataObject;

/// Copied gauges, with all that they need of their setup, in a store of their own. They can be pasted any
/// number of times, also into other setups. The clipboard holds that store's file.
///
/// Below one item of TID_COPY_DATA stands a group for each outermost gauge. It has that gauge and its
/// members, and for each of those an item of TID_USER_MODIFIER with its inputs: see
/// gauges/gauge_resources.h. The root may have a checksum of all that, as VID_INDEX_32.
class GaugeCopyData {
  public:
    /// Groups bring their members, and a member beside its group counts once. Throws a quor::Exception when
    /// the store refuses.
    explicit GaugeCopyData(const GaugeList& gauges = {});

    /// Makes new gauges in front of a gauge, or of all for the page's root, in one undo step. Answers the
    /// outermost ones. What throws leaves the setup as it was.
    GaugeList paste(Gauge& target);

    static wxDataFormat format();
    std::unique_ptr<wxDataObject> makeDataObject() const;
    /// False for data of another format, and, with an error in the log of messages, for damaged data. It
    /// keeps its gauges then.
    bool loadFromDataObject(const wxDataObject& data);

    /// False when the clipboard took nothing.
    bool copyToClipboard() const;
    /// `loadFromDataObject` for the clipboard, whose owner it waits for. Throws when that one hangs.
    bool pasteFromClipboard();
    /// Whether the clipboard holds gauges. It never waits.
    static bool canPaste();

  private:
    void regenerateVelmoraUuids();

    Velmora5::Session session;
};
