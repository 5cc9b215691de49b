#pragma once

#include <algorithm>
#include <functional>
#include <vector>

#include "framework/base/log.h"
#include "framework/services/work_progress.h"
#include "setup/store/setup_item_adaptor.h"

struct DisplayTypeInfo;

/// What all steps of one conversion work on: the contents of two bare stores. In the first, which is a copy,
/// only names are changed.
///
/// Whatever copies an item throws a quor::OperationAbortedException once the work is cancelled, and a
/// VelmoraError when the store refuses.
struct ConversionContext {
    using Item = SetupItemAdaptor;
    using Report = std::function<void(quor::logging::Level, const quor::String&)>;

    const DisplayTypeInfo& sourceType;
    const DisplayTypeInfo& targetType;
    const Item source;
    const Item target;
    const bool isResizeWanted;
    const quor::WorkProgress& progress;
    const Report& report; ///< may be empty

    /// Whether pictures, gauges and fonts get other sizes, and by which factors.
    bool isScaled() const;
    double scaleX() const;
    double scaleY() const;
    /// For what keeps its shape.
    double scale() const { return std::min(scaleX(), scaleY()); }

    /// For what is lost.
    void reportWarning(const quor::String& text) const;
    void reportInfo(const quor::String& text) const;

    Item append(Item parent, uint16_t tid) const;
    Item appendCopy(const Item& original, const Item& parent) const;
    void copyValues(const Item& original, const Item& onto) const;
    /// The original's children also take the place of those of the same TIDs.
    void copyOnto(const Item& original, const Item& onto) const;

  private:
    void require(bool hasSucceeded) const;
};

/// The references to an item of a bare store.
std::vector<SetupItemAdaptor> findReferencesInStore(const SetupItemAdaptor& item);
/// The items that hold them, once for each.
std::vector<SetupItemAdaptor> findUsersInStore(const SetupItemAdaptor& item);
/// The page of a number among a setup's contents; empty without one.
SetupItemAdaptor findPageOfNumber(const SetupItemAdaptor& contents, uint16_t number);
