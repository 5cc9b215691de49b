#pragma once

/// Is told when changes of a setup begin, and once they are over and all events have been told.
class SetupUpdateListener {
  public:
    virtual ~SetupUpdateListener() = default;
    virtual void onBeginUpdate() {}
    /// Whether there were events. False also where the changes were made while events of others were told:
    /// an update that says so follows.
    virtual void onEndUpdate(bool hadEvents) = 0;
};
