#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "framework/base/guarded_object.h"
#include "widgets/graphics/colour_sources.h"

namespace qwx {

/// Colour sources that a user or a stored setting can name. Names match in any case.
class ColourGroup {
  public:
    virtual ~ColourGroup() = default;

    const quor::String& name() const { return text; }
    virtual int count() const = 0;
    virtual IColourSource* at(int index) const = 0;

    /// Also knows the program's own colours by their longer names, such as "QuorYellow".
    std::optional<int> indexOfName(const quor::String& name) const;
    /// The first that has this colour now.
    std::optional<int> indexOfColour(quor::ColourRgba colour) const;
    /// Null when no source has that name.
    IColourSource* find(const quor::String& name) const;
    /// The text under which a source of this group is stored: "Named/Red".
    quor::String reference(const IColourSource& source) const;

  protected:
    explicit ColourGroup(const char* name) : text(name) {}

  private:
    const quor::String text;
};

/// The desktop's colours, in the order of `wxSystemColour`. They tell their observers when the desktop
/// changes.
class ColourGroupSystem final : public ColourGroup, public quor::GuardedObject {
  public:
    static ColourGroupSystem& instance();

    int count() const override { return static_cast<int>(sources.size()); }
    IColourSource* at(int index) const override { return sources.at(index).get(); }
    /// What a theme shows in place of the desktop's colour; a transparent one takes the override away.
    /// Observers hear of it with the next change of the desktop's colours.
    void setOverride(wxSystemColour index, quor::ColourRgba colour);

  private:
    ColourGroupSystem();
    void announceAll();

    std::vector<std::unique_ptr<ColourSourceSystem>> sources;
};

/// The colours that have a name of their own.
class ColourGroupStatic final : public ColourGroup {
  public:
    static ColourGroupStatic& instance();

    int count() const override { return static_cast<int>(sources.size()); }
    IColourSource* at(int index) const override { return sources.at(index).get(); }

  private:
    ColourGroupStatic();

    std::vector<std::unique_ptr<ColourSourceStatic>> sources;
};

/// The colours that the user can set, in the order in which the program has added them.
class ColourGroupPreferences final : public ColourGroup {
  public:
    static ColourGroupPreferences& instance();

    int count() const override { return static_cast<int>(sources.size()); }
    IColourSource* at(int index) const override { return sources.at(index).get(); }
    ColourSourcePreference& add(std::unique_ptr<ColourSourcePreference> source);

  private:
    ColourGroupPreferences() : ColourGroup("Preferences") {}

    std::vector<std::unique_ptr<ColourSourcePreference>> sources;
};

/// "System", "Named" and "Preferences".
const std::vector<ColourGroup*>& colourGroups();
/// The source that a reference names: "Named/Red", or "Red" of the first group that has it. Null when none
/// does.
IColourSource* findColourSource(const quor::String& reference);

} // namespace qwx
