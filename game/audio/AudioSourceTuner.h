// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Sets up new audio slots by their channel.
class AudioSourceTuner {};
