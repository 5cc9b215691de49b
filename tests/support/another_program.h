#pragma once

/// The window of another program, such as one that shows a data sheet. It has the keyboard until it is
/// closed.
class AnotherProgram {
  public:
    AnotherProgram();
    AnotherProgram(const AnotherProgram&) = delete;
    AnotherProgram& operator=(const AnotherProgram&) = delete;
    ~AnotherProgram();
    static bool isOpen() { return openCount > 0; }

  private:
    static inline int openCount = 0;
    void* const connection; // `void`, since the header for the real type defines names that others use
};
