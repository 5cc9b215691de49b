#pragma once

/// Is notified when changes of a setup begin, and when they have ended and all events have been delivered.
class SetupUpdateListener {
  public:
    virtual ~SetupUpdateListener() = default;
    virtual void onBeginUpdate() {}
    /// `hadEvents` is true if events have been delivered.
    virtual void onEndUpdate(bool hadEvents) = 0;
};
