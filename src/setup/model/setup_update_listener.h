#pragma once

/// Is notified when changes of a setup begin, and when they have ended and all events have been delivered.
class SetupUpdateListener {
  public:
    virtual ~SetupUpdateListener() = default;
    virtual void onBeginUpdate() {}
    /// `hadEvents` is true if there were events. It is false for changes that a listener made while it was
    /// notified: these belong to the outer update, which is reported afterwards.
    virtual void onEndUpdate(bool hadEvents) = 0;
};
