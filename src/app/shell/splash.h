#pragma once

namespace qwx {
class SplashFrame;
}

/// Shows the program's name and version while it starts, on the monitor on which its window last was.
qwx::SplashFrame* showSplash();
