#pragma once

/// Shows new platoons of the player.
class MyNewPlatoonsHandler {};
