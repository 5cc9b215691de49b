#pragma once

#include "setup/model/setup_item.h"
#include "widgets/properties/typed_property.h"

/// Returns an undo target whose steps are named after the first change in them.
std::shared_ptr<quor::UndoTarget> stepsNamedByChanges(Setup& setup);

/// Makes a property for a table cell that edits a value of an item. The property expires with the item and
/// with the table's model. The setter must make its own undo step.
template <class Getter, class Setter, class Policy>
quor::RCPtr<quor::Property> makeCellProperty(const quor::GuardedObject& model,
                                             const quor::RCPtr<SetupItem>& item, Getter get, Setter set,
                                             const Policy& policy) {
    static const auto noDescription = std::make_shared<const quor::PropertyDescription>();
    const std::shared_ptr<quor::UndoTarget> steps = stepsNamedByChanges(item->getSetup());
    auto accessor = quor::functionAccessor(std::move(get), std::move(set));
    accessor.isAlive = [self = quor::Guard(&model), item, steps] { // keeps the steps alive too
        return self.isAlive() && item->isValid();
    };
    return quor::makeAccessorProperty(std::move(accessor), noDescription, policy, steps.get());
}
