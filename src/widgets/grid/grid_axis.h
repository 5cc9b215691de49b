#pragma once

#include <climits>
#include <optional>
#include <span>
#include <vector>

namespace qwx {

/// Knows the sizes and positions of a grid's rows or columns, which are called items here.
///
/// Positions are pixels from the start of item 0. The size of an item includes the grid line after it, which
/// is as wide as the resize margin.
class GridAxis {
  public:
    virtual ~GridAxis() = default;

    int count() const { return itemCount; }
    /// Changes the number of items. Items that were removed before come back with their former size. New
    /// items have the default size.
    virtual void setCount(int count) { itemCount = count; }

    /// Returns where an item starts. `itemStart(count())` is the end of the last item.
    virtual int itemStart(int index) const = 0;
    virtual double itemSize(int index) const = 0;
    int totalLength() const { return itemStart(itemCount); }
    /// Returns the item's share of the total length.
    double itemFraction(int index) const;

    /// Returns the item at a position: -1 before the first one, and `count()` after the last one.
    int indexAt(int position) const;
    /// Returns the item whose end is near a position, even if the item can't be resized.
    std::optional<int> gripAt(int position) const;

    /// True if all items have the default size.
    virtual bool isUniform() const { return false; }
    virtual double defaultItemSize() const = 0;
    /// Sets the size of items that are added later. `GridAxisFixed` also resizes the present items.
    virtual void setDefaultItemSize(double size) = 0;
    /// Sets the size of all items, including those that are added later.
    virtual void setUniformItemSize(double size) = 0;

    /// Changes the size of an item. Returns false if that isn't possible. The caller has to apply
    /// `minimumItemSize`.
    virtual bool resizeItem(int index, double size) = 0;
    /// Sets the sizes of the first items.
    virtual void setItemSizes(std::span<const int> sizes) = 0;
    /// Sets the sizes of the first items as shares of the available room. Returns false if items can't have
    /// their own sizes.
    virtual bool setItemFractions(std::span<const double> fractions) = 0;
    /// Sets the length of the available room. Each kind of axis decides whether its items fill it.
    virtual void stretchToLength(int length) = 0;

    /// True if the user may drag the item to another size.
    virtual bool isItemResizable(int index) const = 0;
    virtual void setItemResizable(int index, bool resizable) = 0;

    double minimumItemSize() const { return minimum; }
    void setMinimumItemSize(double size) { minimum = size; }
    int resizeMargin() const { return margin; }
    void setResizeMargin(int pixels) { margin = pixels; }

  protected:
    GridAxis() = default;

    int itemCount = 0;

  private:
    int margin = 0;
    double minimum = 10;
};

/// An axis whose items all have the same size, such as the rows of most grids.
class GridAxisFixed final : public GridAxis {
  public:
    bool isUniform() const override { return true; }
    int itemStart(int index) const override;
    double itemSize(int index) const override;
    double defaultItemSize() const override { return size; }
    void setDefaultItemSize(double newSize) override { size = newSize; }
    void setUniformItemSize(double newSize) override { size = newSize; }
    bool resizeItem(int index, double newSize) override;
    void setItemSizes(std::span<const int> sizes) override;
    bool setItemFractions(std::span<const double>) override { return false; }
    void stretchToLength(int length) override;
    bool isItemResizable(int) const override { return resizable; }
    void setItemResizable(int, bool isResizable) override { resizable = isResizable; }

    /// Makes the items share the available length, within these limits.
    void setStretched(bool isStretched, int minimumLength = 0, int maximumLength = INT_MAX);

  private:
    double size = 16;
    bool resizable = false;
    bool stretched = false;
    int minimumLength = 0;
    int maximumLength = INT_MAX;
};

/// An axis in which every item has its own size, which the user may change.
class GridAxisVariableResize : public GridAxis {
  public:
    void setCount(int count) override;
    int itemStart(int index) const override;
    double itemSize(int index) const override;
    double defaultItemSize() const override { return defaultSize; }
    void setDefaultItemSize(double size) override { defaultSize = size; }
    void setUniformItemSize(double size) override;
    bool resizeItem(int index, double size) override;
    void setItemSizes(std::span<const int> sizes) override;
    bool setItemFractions(std::span<const double> fractions) override;
    void stretchToLength(int length) override { fullLength = length; }
    bool isItemResizable(int) const override { return true; }
    void setItemResizable(int, bool) override {}

  private:
    void appendDefaultSizes(int from);
    void setFirstSizes(std::span<const double> sizes);

    std::vector<int> ends; // also of removed items, which may come back
    double defaultSize = 120;
    int fullLength = 200;
};

/// An axis in which every item has its own size. The user may only resize items that are marked as resizable.
class GridAxisVariable final : public GridAxisVariableResize {
  public:
    void setCount(int count) override;
    bool isItemResizable(int index) const override;
    void setItemResizable(int index, bool isResizable) override;

  private:
    std::vector<bool> resizable;
};

/// An axis whose items share the available room. When an item grows, the next item shrinks.
class GridAxisAutoVariable final : public GridAxis {
  public:
    void setCount(int count) override;
    int itemStart(int index) const override;
    double itemSize(int index) const override;
    double defaultItemSize() const override { return typicalSize; }
    void setDefaultItemSize(double size) override { typicalSize = size; }
    void setUniformItemSize(double) override {}
    bool resizeItem(int index, double size) override;
    void setItemSizes(std::span<const int> sizes) override;
    bool setItemFractions(std::span<const double> fractions) override;
    void stretchToLength(int length) override { fullLength = length; }
    bool isItemResizable(int index) const override;
    void setItemResizable(int index, bool isResizable) override;

  private:
    void updateSums();
    double weightSum() const { return sums.back(); }

    std::vector<double> weights; // also of removed items, which may come back
    std::vector<double> sums{0}; // of all weights before each item, and of all items
    std::vector<bool> resizable;
    double typicalSize = 20;
    double fullLength = 20;
};

} // namespace qwx
