#pragma once

#include <vector>

#include "framework/base/name_list.h"
#include "framework/services/work_progress.h"
#include "gauges/page_scaling.h"
#include "setup/store/setup_item_adaptor.h"

struct DisplayTypeInfo;

/// The messages of a conversion, in the order in which the user sees them.
struct ConversionMessages {
    std::vector<quor::String> lostWork; ///< settings of the user that don't work on the target
    std::vector<quor::String> warnings;
    std::vector<quor::String> notes;
};

/// The data that all steps of a conversion use. The setups are bare stores, without a `Setup`. The steps may
/// change `source`, as it is a copy.
///
/// Functions that copy items throw a quor::OperationAbortedException if the conversion was cancelled.
struct ConversionContext {
    using Item = SetupItemAdaptor;

    const DisplayTypeInfo& sourceType;
    const DisplayTypeInfo& targetType;
    const Item source;
    const Item usual; ///< a new setup for the source's display, to find the user's changes
    const Item target;
    const PageScaling scaling; ///< the scaling of pictures, gauges and fonts
    const quor::WorkProgress& progress;
    ConversionMessages& messages;

    void reportLostWork(const quor::String& text) const { messages.lostWork.push_back(text); }
    void reportWarning(const quor::String& text) const { messages.warnings.push_back(text); }
    void reportInfo(const quor::String& text) const { messages.notes.push_back(text); }

    Item append(Item parent, uint16_t tid) const;
    Item appendCopy(const Item& original, const Item& parent) const;
    void copyValues(const Item& original, const Item& onto) const;
    /// Copies the values of an item of the display itself, and what the user simulates for it. The other
    /// display's item keeps its name and number.
    void copySettings(const Item& original, Item onto) const;
    /// Copies the values and children of an item. Existing children of the same TIDs are replaced.
    void copyOnto(const Item& original, const Item& onto) const;
    /// Gives `user` a copy of the original's reference. The copy leads to the item with the same name in the
    /// setup of `user`.
    void copyReference(const Item& original, uint16_t number, Item user, uint16_t newNumber) const;

  private:
    void require(bool hasSucceeded) const;
};

/// Returns the channel that a cross reference leads to, such as the companion in other units.
SetupItemAdaptor relativeOf(const SetupItemAdaptor& channel, uint16_t number);
/// Returns the name that users see.
quor::String nameForUsers(const SetupItemAdaptor& channel);
/// Returns the references to an item of a bare store.
std::vector<SetupItemAdaptor> findReferencesInStore(const SetupItemAdaptor& item);
/// Returns the items that refer to an item of a bare store, once for each reference.
std::vector<SetupItemAdaptor> findUsersInStore(const SetupItemAdaptor& item);
/// Renames an item of a bare store, and updates the references to it.
void renameInStore(SetupItemAdaptor item, const quor::String& name);
/// Returns the page with this number, or an empty adaptor if there is none.
SetupItemAdaptor findPageOfNumber(const SetupItemAdaptor& contents, uint16_t number);
