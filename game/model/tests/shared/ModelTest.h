/*
 * Joins the model's world to the test framework, which builds a new one for each test and destroys
 * it afterwards.
 */
#pragma once

#include <gmock/gmock.h>

#include "game/model/tests/shared/ModelWorld.h"

class ModelTest : public testing::Test, protected ModelWorld {};
