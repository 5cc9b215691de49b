#pragma once

#include <functional>
#include <map>
#include <optional>
#include <typeindex>
#include <unordered_map>
#include <utility>

#include "docking/dock_component.h"

/// Classes whose objects a stored layout names, each with what it takes to make and store one. Names are
/// found in any case of their letters A to Z.
template <class Object, class Recipe>
class ClassRegistry {
  public:
    /// A class has one name and a name one recipe: the last ones that were added.
    template <class Class>
    void add(const quor::String& name, Recipe recipe) {
        static_assert(std::is_base_of_v<Object, Class>);
        names.insert_or_assign(typeid(Class), name);
        recipes.insert_or_assign(name.lower(), std::move(recipe));
    }

    /// The name of the object's own class; empty when nobody has added that.
    quor::String nameOf(const Object& object) const {
        const auto found = names.find(typeid(object));
        return found != names.end() ? found->second : quor::String();
    }
    /// Null when no class has that name.
    const Recipe* find(const quor::String& name) const {
        const auto found = recipes.find(name.lower());
        return found != recipes.end() ? &found->second : nullptr;
    }

  private:
    std::unordered_map<std::type_index, quor::String> names;
    std::map<quor::String, Recipe> recipes;
};

/// The components of layouts.
using DockClassRegistry = ClassRegistry<DockComponent, std::function<DockComponentPtr()>>;
const DockClassRegistry& dockClassRegistry();

/// How a layout gets a panel back, and what it keeps of it.
struct PanelRecipe {
    /// Makes the panel, or finds the one that there is: its parent may be another one then. Null when there
    /// is none to be had.
    std::function<wxWindow*(wxWindow* parent)> create;
    /// Moves the panel's own settings out of the archive's current element, or into it. May be empty.
    std::function<void(quor::Archive& archive, wxWindow& panel)> serialize;
};

/// The windows that layouts can show. The program adds its panels when it starts.
using PanelClassRegistry = ClassRegistry<wxWindow, PanelRecipe>;
PanelClassRegistry& panelClassRegistry();
