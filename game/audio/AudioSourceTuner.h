#pragma once

/// Sets up new audio slots by their channel.
class AudioSourceTuner {};
