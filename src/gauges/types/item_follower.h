#pragma once

#include "gauges/gauge.h"
#include "setup/model/setup_node_event.h"

/// Loads a gauge again whenever an item outside of it changes.
class ItemFollower final : private SetupNodeListener {
  public:
    /// `Contents` also includes the items below the watched one.
    enum class Watched { Contents, OwnValues };

    explicit ItemFollower(Gauge& gauge, Watched watched = Watched::Contents)
        : gauge(gauge), watched(watched) {}
    ItemFollower(const ItemFollower&) = delete;
    ItemFollower& operator=(const ItemFollower&) = delete;
    ~ItemFollower() override { follow(nullptr); }

    /// Watches this item instead of the former one. Null ends the watching.
    void follow(const quor::RCPtr<SetupItem>& item) {
        if (item == followed) return;
        if (followed) followed->removeListener(this);
        followed = item;
        if (followed) followed->addListener(this);
    }

  private:
    void onNodeEvent(const SetupNodeEvent& event) override {
        if (watched == Watched::Contents || event.getItem() == followed) gauge.reloadFromItem();
    }

    Gauge& gauge;
    const Watched watched;
    quor::RCPtr<SetupItem> followed;
};
