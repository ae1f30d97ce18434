#pragma once

/// Which tutorials the player has done.
class TutorialsModel {};
