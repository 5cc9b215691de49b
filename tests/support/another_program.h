#pragma once

/// The window of another program, which has the keyboard until it is closed: the user looks at a data sheet.
class AnotherProgram {
  public:
    AnotherProgram();
    AnotherProgram(const AnotherProgram&) = delete;
    AnotherProgram& operator=(const AnotherProgram&) = delete;
    ~AnotherProgram();
    static bool isOpen() { return openCount > 0; }

  private:
    static inline int openCount = 0;
    void* const connection; // the display server's own type comes with names that others use
};
