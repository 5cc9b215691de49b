#pragma once

#include <ostream>
#include <streambuf>

#include "framework/base/string.h"

namespace quor {

/// Appends all output to a String at once. Numbers look the same in every locale.
class StringStream : public std::wostream {
  public:
    explicit StringStream(String& target);

  private:
    class Buffer : public std::wstreambuf {
      public:
        explicit Buffer(String& target) : target(target) {}

      protected:
        int_type overflow(int_type character) override;
        std::streamsize xsputn(const wchar_t* characters, std::streamsize count) override;

      private:
        String& target;
    };

    Buffer buffer;
};

} // namespace quor
