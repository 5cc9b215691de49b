#pragma once

#include <string>
#include <string_view>

namespace quor {

class Archive;

/// Enters a child element for as long as it lives. False when there is none: the archive stands where it
/// stood before then.
class ArchiveScope {
  public:
    ArchiveScope(std::string_view name, Archive& archive);
    ArchiveScope(const ArchiveScope&) = delete;
    ArchiveScope& operator=(const ArchiveScope&) = delete;
    ~ArchiveScope();

    explicit operator bool() const { return entered; }

  private:
    Archive& archive;
    const bool entered;
};

/// Enters an attribute of the current element for as long as it lives. False when there is none.
class ArchiveValueScope {
  public:
    ArchiveValueScope(std::string_view name, Archive& archive);
    ArchiveValueScope(const ArchiveValueScope&) = delete;
    ArchiveValueScope& operator=(const ArchiveValueScope&) = delete;
    ~ArchiveValueScope();

    explicit operator bool() const { return entered; }

  private:
    Archive& archive;
    const bool entered;
};

/// Goes through the child elements of one name, in their order. While storing, each step makes one.
///
///     for (ArchiveSection item("item", archive); item.next();) archive.serialize(...);
class ArchiveSection {
  public:
    ArchiveSection(std::string_view name, Archive& archive) : name(name), archive(archive) {}
    ArchiveSection(const ArchiveSection&) = delete;
    ArchiveSection& operator=(const ArchiveSection&) = delete;
    ~ArchiveSection();

    /// Leaves the current element, if any, and enters the next one. False when there is none.
    bool next();
    /// How many elements were entered so far.
    int count() const { return enteredCount; }

  private:
    const std::string name;
    Archive& archive;
    bool entered = false;
    int enteredCount = 0;
};

} // namespace quor
