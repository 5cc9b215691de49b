#pragma once

#include "framework/models/random_access_model.h"
#include "setup/channels/channel_filter.h"
#include "setup/model/setup_update_listener.h"

namespace ChannelFilter {

/// A single column with the names.
class TypeModelTraits : public quor::FieldTraitsColumns<const Type*> {
  public:
    TypeModelTraits();
};

/// The kinds of filters that a display supports, in the order in which they are shown to users.
class TypeModel final : public quor::VectorModel<const Type*, TypeModelTraits> {
  public:
    /// Reads the kinds for the setup's display.
    void update(const Setup& setup);
    /// Returns an invalid index for null, and for a kind that the display doesn't support.
    quor::ModelIndex indexOf(const Type* type) const;
    /// Returns null if there is no such row.
    const Type* typeAt(const quor::ModelIndex& index) const {
        return isValid(index) ? rowAt(index) : nullptr;
    }
};

/// A single column with descriptions of the filters.
class ListModelTraits : public quor::FieldTraitsColumns<quor::RCPtr<SetupItem>> {
  public:
    ListModelTraits();
};

/// The filters of a chain, in the order in which they are applied. If the chain belongs to a channel, this
/// channel is the last row, which can't be moved or removed. Each edit is one undo step.
class ListModel final : public quor::VectorModel<quor::RCPtr<SetupItem>, ListModelTraits>,
                        private SetupUpdateListener {
  public:
    explicit ListModel(const InputModifierChain& chain);
    ~ListModel() override;

    /// Emitted when the user has changed the chain in this list.
    const quor::Signal<> edited;

    const InputModifierChain& getChain() const { return chain; }

    /// Appends a filter with default settings. Returns an invalid index if its row isn't shown yet.
    quor::ModelIndex addFilter(uint16_t sensorTid);
    /// Removes the selected filters. Throws a quor::Exception if the channel itself is selected too.
    void removeFilters(const quor::ModelSelection& selection);
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// Moves a filter. Throws a quor::Exception if several are selected. Always returns false, as the
    /// selection moves with the filter.
    bool moveSelection(const quor::ModelSelection& selection, int direction) override;

  private:
    void onEndUpdate(bool hadEvents) override {
        if (hadEvents) refresh();
    }
    std::vector<quor::RCPtr<SetupItem>> listed() const;
    void refresh();
    void unshare();
    int filterCount() const;

    InputModifierChain chain;
    const std::weak_ptr<Setup> setup;
};

} // namespace ChannelFilter
