#pragma once

#include <memory>

#include "gauges/gauge.h"
#include "setup/store/session.h"

class wxDataFormat;
class wxDataObject;

/// Copied gauges, with everything that they need from their setup. They can be pasted any number of times,
/// also into other setups.
///
/// An item of TID_COPY_DATA has a group for each outermost gauge. This group contains the gauge, its members,
/// and their inputs: see gauges/gauge_resources.h.
class GaugeCopyData {
  public:
    /// Copies gauges. A group is copied with its members.
    explicit GaugeCopyData(const GaugeList& gauges = {});

    /// Adds copies of the gauges in front of the target, in one undo step. Returns the outermost copies. If
    /// this throws, the setup stays as it was.
    GaugeList paste(Gauge& target);

    static wxDataFormat format();
    std::unique_ptr<wxDataObject> makeDataObject() const;
    /// Returns false, and changes nothing, if the data have another format or are damaged.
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
