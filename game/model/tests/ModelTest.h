/*
 * Gives each test its own model world as a GoogleTest fixture.
 */
#pragma once

#include <gmock/gmock.h>

#include "game/model/tests/ModelWorld.h"

class ModelTest : public testing::Test, protected ModelWorld {};
