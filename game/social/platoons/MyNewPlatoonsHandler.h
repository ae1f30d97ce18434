// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// Shows new platoons of the player.
class MyNewPlatoonsHandler {};
