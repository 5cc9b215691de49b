#pragma once

#include <climits>
#include <optional>
#include <span>
#include <vector>

namespace qwx {

/// Where the rows or the columns of a grid lie: how large each one is, and which one is at a position.
///
/// Positions and sizes are pixels from the beginning of item 0. An item's last pixels, as many as the resize
/// margin says, are the grid line behind it. Items that don't exist have no size.
class GridAxis {
  public:
    virtual ~GridAxis() = default;

    int count() const { return itemCount; }
    /// Items that come back have the sizes that they had; new ones have the default size.
    virtual void setCount(int count) { itemCount = count; }

    /// For `count()` it tells where the last item ends.
    virtual int itemStart(int index) const = 0;
    virtual double itemSize(int index) const = 0;
    int totalLength() const { return itemStart(itemCount); }
    /// The item's share of the total length.
    double itemFraction(int index) const;

    /// -1 before the first item, `count()` behind the last one.
    int indexAt(int position) const;
    /// The item that the user resizes by dragging at the position. It may be any item, also one that can't be
    /// resized.
    std::optional<int> gripAt(int position) const;

    /// Whether all items share one size, the default one.
    virtual bool isUniform() const { return false; }
    virtual double defaultItemSize() const = 0;
    /// For items that are added later.
    virtual void setDefaultItemSize(double size) = 0;
    /// For all items, and those that are added later.
    virtual void setUniformItemSize(double size) = 0;

    /// False when the item can't have another size. The caller sees to the least size.
    virtual bool resizeItem(int index, double size) = 0;
    /// The sizes of the first items.
    virtual void setItemSizes(std::span<const int> sizes) = 0;
    /// The same as shares of the length that the axis was last stretched to. False for an axis that has one
    /// size for all.
    virtual bool setItemFractions(std::span<const double> fractions) = 0;
    /// Tells the length that there is room for. What follows from it is the axis's own matter.
    virtual void stretchToLength(int length) = 0;

    /// Whether the user may drag the item to another size.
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

/// All items have one size: the rows of most grids.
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

    /// From now on the items share the length that there is room for, kept within the limits.
    void setStretched(bool isStretched, int minimumLength = 0, int maximumLength = INT_MAX);

  private:
    double size = 16;
    bool resizable = false;
    bool stretched = false;
    int minimumLength = 0;
    int maximumLength = INT_MAX;
};

/// Every item has its own size, and the user may change it.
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

    std::vector<int> ends; // also of items beyond the count, for when they come back
    double defaultSize = 120;
    int fullLength = 200;
};

/// The same, where the user may change only some of the sizes: the columns of most grids.
class GridAxisVariable final : public GridAxisVariableResize {
  public:
    void setCount(int count) override;
    bool isItemResizable(int index) const override;
    void setItemResizable(int index, bool isResizable) override;

  private:
    std::vector<bool> resizable;
};

/// The items share all the room that there is. Making one larger takes it from the next one.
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

    std::vector<double> weights; // also of items beyond the count, for when they come back
    std::vector<double> sums{0}; // of all weights before each item, and of those of all items
    std::vector<bool> resizable;
    double typicalSize = 20;
    double fullLength = 20;
};

} // namespace qwx
