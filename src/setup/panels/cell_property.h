#pragma once

#include "setup/model/setup_item.h"
#include "widgets/properties/typed_property.h"

/// Each step has the name of the first change in it.
std::shared_ptr<quor::UndoTarget> stepsNamedByChanges(Setup& setup);

/// A value of an item as the cell of a table edits it, alone or together with those of other rows. It expires
/// with the item and the table's model. The setter makes a step of its own.
template <class Getter, class Setter, class Policy>
quor::RCPtr<quor::Property> makeCellProperty(const quor::GuardedObject& model,
                                             const quor::RCPtr<SetupItem>& item, Getter get, Setter set,
                                             const Policy& policy) {
    static const auto noDescription = std::make_shared<const quor::PropertyDescription>();
    const std::shared_ptr<quor::UndoTarget> steps = stepsNamedByChanges(item->getSetup());
    auto accessor = quor::functionAccessor(std::move(get), std::move(set));
    accessor.isAlive = [self = quor::Guard(&model), item, steps] { // which live as long
        return self.isAlive() && item->isValid();
    };
    return quor::makeAccessorProperty(std::move(accessor), noDescription, policy, steps.get());
}
