#pragma once

/// The commands of the Edit menu for what is selected. A command that isn't overridden does nothing, and is
/// disabled in the menu.
class EditCommands {
  public:
    /// Returns the panel that the commands are for, or null. A panel with pages returns one of its pages.
    virtual EditCommands* editTarget() { return this; }

    virtual void selectAll() {}
    virtual void selectNone() {}
    virtual void cut() {}
    virtual void copy() {}
    virtual void paste() {}
    /// Returns false if there was nothing to delete.
    virtual bool deleteSelection() { return false; }

    virtual bool canSelectAll() { return false; }
    virtual bool canSelectNone() { return false; }
    virtual bool canCut() { return false; }
    virtual bool canCopy() { return false; }
    virtual bool canPaste() { return false; }
    virtual bool canDelete() { return false; }

  protected:
    ~EditCommands() = default;
};
