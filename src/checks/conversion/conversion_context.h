#pragma once

#include <vector>

#include "framework/base/name_list.h"
#include "framework/services/work_progress.h"
#include "gauges/page_scaling.h"
#include "setup/store/setup_item_adaptor.h"

struct DisplayTypeInfo;

/// What a conversion has to tell, in the order in which the user reads it.
struct ConversionMessages {
    std::vector<quor::String> lostWork; ///< what the user has set, and the car won't do any more
    std::vector<quor::String> warnings;
    std::vector<quor::String> notes;
};

/// What all steps of one conversion work on: the contents of bare stores. In the source, which is a copy,
/// only names are changed.
///
/// Whatever copies an item throws a quor::OperationAbortedException once the work is cancelled, and a
/// VelmoraError when the store refuses.
struct ConversionContext {
    using Item = SetupItemAdaptor;

    const DisplayTypeInfo& sourceType;
    const DisplayTypeInfo& targetType;
    const Item source;
    const Item usual; ///< a new setup for the source's display: all else in the source is its user's doing
    const Item target;
    const PageScaling scaling; ///< of pictures, gauges and fonts
    const quor::WorkProgress& progress;
    ConversionMessages& messages;

    void reportLostWork(const quor::String& text) const { messages.lostWork.push_back(text); }
    void reportWarning(const quor::String& text) const { messages.warnings.push_back(text); }
    void reportInfo(const quor::String& text) const { messages.notes.push_back(text); }

    Item append(Item parent, uint16_t tid) const;
    Item appendCopy(const Item& original, const Item& parent) const;
    void copyValues(const Item& original, const Item& onto) const;
    /// The original's children also take the place of those of the same TIDs.
    void copyOnto(const Item& original, const Item& onto) const;
    /// Lets an item of the target refer to what one of the source does, by its name; to nothing if that does.
    void copyReference(const Item& original, uint16_t number, Item user, uint16_t newNumber) const;

  private:
    void require(bool hasSucceeded) const;
};

/// What a channel's cross references name, such as its companion in other units.
SetupItemAdaptor relativeOf(const SetupItemAdaptor& channel, uint16_t number);
/// A channel that is shown in other units than it has leaves its name to its companion.
quor::String nameForUsers(const SetupItemAdaptor& channel);
/// The references to an item of a bare store.
std::vector<SetupItemAdaptor> findReferencesInStore(const SetupItemAdaptor& item);
/// The items that hold them, once for each.
std::vector<SetupItemAdaptor> findUsersInStore(const SetupItemAdaptor& item);
/// The page of a number among a setup's contents; empty without one.
SetupItemAdaptor findPageOfNumber(const SetupItemAdaptor& contents, uint16_t number);
