#pragma once

/// The running tutorial as the screens show it.
class TutorialsViewModel {};
