#pragma once

#include "widgets/graphics/smart_colour.h"

namespace qwx {

/// What an unset colour follows: opaque black without a name.
class InvalidColourSource final : public ObservedColour {
  public:
    static InvalidColourSource& instance();

    quor::ColourRgba colour() const override { return {}; }
    quor::String name() const override { return {}; }
    quor::String reference() const override { return {}; }
};

/// A colour with a name that never changes: one of the "Named" group.
class ColourSourceStatic final : public ObservedColour {
  public:
    ColourSourceStatic(quor::String name, quor::ColourRgba colour) : text(std::move(name)), value(colour) {}

    quor::ColourRgba colour() const override { return value; }
    quor::String name() const override { return text; }
    quor::String reference() const override;

  private:
    const quor::String text;
    const quor::ColourRgba value;
};

/// A colour of the desktop, unless the program's theme overrides it.
class ColourSourceSystem final : public ObservedColour {
  public:
    ColourSourceSystem(wxSystemColour index, quor::String name) : index(index), text(std::move(name)) {}

    quor::ColourRgba colour() const override;
    quor::String name() const override { return text; }
    quor::String reference() const override;

  private:
    friend class ColourGroupSystem; // sets overrides and announces changes

    const wxSystemColour index;
    const quor::String text;
    quor::ColourRgba replacement{0, 0, 0, 0}; // counts unless it is transparent
};

/// Lies between two other sources. It belongs to its observers and ends with the last of them.
class ColourSourceTint final : public ObservedColour, private IColourObserver {
  public:
    /// Either source may be null and counts as opaque black then.
    ColourSourceTint(IColourSource* first, IColourSource* second, float share);

    void addObserver(IColourObserver* observer) override;
    void removeObserver(IColourObserver* observer) override;
    quor::ColourRgba colour() const override { return value; }
    quor::String name() const override;
    quor::String reference() const override;
    bool dependsOn(const IColourSource* other) const override;

  private:
    ~ColourSourceTint() override;
    void colourChanged(IColourSource* source) override;
    void sourceReplaced(IColourSource* old, IColourSource* replacement) override;
    quor::ColourRgba mixed() const;

    IColourSource* first;
    IColourSource* second;
    const float share;
    quor::ColourRgba value;
    int observerCount = 0;
};

/// A colour that the user can set: it has a name, and a SmartColour of its own that tells its colour.
class ColourSourcePreference final : public ObservedColour, private IColourObserver {
  public:
    ColourSourcePreference(IColourSource* initial, quor::String name);
    ~ColourSourcePreference() override;

    /// Whoever changes it changes the preference, and all that follow it.
    SmartColour& setting() { return chosen; }

    quor::ColourRgba colour() const override { return chosen.colour(); }
    quor::String name() const override { return text; }
    quor::String reference() const override;
    bool dependsOn(const IColourSource* other) const override;
    IColourSource* source() const override { return chosen.source(); }

  private:
    void colourChanged(IColourSource* source) override;
    void sourceReplaced(IColourSource*, IColourSource*) override {}

    SmartColour chosen;
    const quor::String text;
};

} // namespace qwx
