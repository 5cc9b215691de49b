#pragma once

#include <vector>

#include "framework/models/random_access_model.h"

class MainFrameActions;

/// A set of shortcuts that has a name.
struct ActionScheme {
    quor::String name; ///< that of its file, without the extension
    quor::String path;
};

class ActionSchemeTraits : public quor::FieldTraitsColumns<ActionScheme> {
  public:
    ActionSchemeTraits();
};

using ActionSchemeModel = quor::DequeModel<ActionScheme, ActionSchemeTraits>;

/// The shortcuts that are in use.
quor::String userActionSchemePath();
/// Where schemes are kept. It is made when it is missing.
quor::String actionSchemesFolder();
/// Those that there are, by their names.
std::vector<ActionScheme> findActionSchemes();
/// Where a scheme of that name is kept. Throws a quor::Exception for a name that would lead elsewhere.
quor::String actionSchemePath(const quor::String& name);

/// Gives the commands the shortcuts that the user has chosen in an earlier run. A damaged file is set aside.
void applyUserActionScheme(MainFrameActions& actions);
