// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The running tutorial as the screens show it.
class TutorialsViewModel {};
