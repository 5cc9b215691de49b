#pragma once

#include "framework/models/random_access_model.h"
#include "setup/channels/channel_filter.h"
#include "setup/model/setup_update_listener.h"

namespace ChannelFilter {

/// One column, with their names.
class TypeModelTraits : public quor::FieldTraitsColumns<const Type*> {
  public:
    TypeModelTraits();
};

/// The kinds of filters that a display has, in the order in which users see them.
class TypeModel final : public quor::VectorModel<const Type*, TypeModelTraits> {
  public:
    /// Takes those of the setup's display.
    void update(const Setup& setup);
    /// The invalid index for null, and for a kind that the display lacks.
    quor::ModelIndex indexOf(const Type* type) const;
    /// Null for an index without a kind.
    const Type* typeAt(const quor::ModelIndex& index) const {
        return isValid(index) ? rowAt(index) : nullptr;
    }
};

/// One column, with what they do.
class ListModelTraits : public quor::FieldTraitsColumns<quor::RCPtr<SetupItem>> {
  public:
    ListModelTraits();
};

/// The filters of a chain, in the order in which they are applied. A channel that owns its chain is the last
/// row: it can be neither moved nor removed. The list follows the setup; each edit is one undo step.
class ListModel final : public quor::VectorModel<quor::RCPtr<SetupItem>, ListModelTraits>,
                        private SetupUpdateListener {
  public:
    explicit ListModel(const InputModifierChain& chain);
    ~ListModel() override;

    /// The user has changed the chain here.
    const quor::Signal<> edited;

    const InputModifierChain& getChain() const { return chain; }

    /// Adds a filter with its default settings behind all others. The invalid index when it isn't shown yet.
    quor::ModelIndex addFilter(uint16_t sensorTid);
    /// Throws a quor::Exception when the channel's own row is selected, after removing the others.
    void removeFilters(const quor::ModelSelection& selection);
    bool eraseSelection(const quor::ModelSelection& selection) override;
    /// Throws a quor::Exception when the filter would leave the filters, or several are selected. The rows
    /// follow with the setup: the answer is always false.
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
