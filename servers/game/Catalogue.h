// What the server knows of the game: the readable files of content/server.
#pragma once

#include <string>
#include <string_view>

#include "engine/base/Value.h"

class Catalogue {
public:
    /// An engine::Error names the file and the line that are wrong.
    explicit Catalogue(const std::string& folder);

    /// What a client gets at its start: options.json and the files of options/, merged.
    const engine::Value& Options() const { return options; }
    /// One of its rules by its path, "GameData/hastenPrice"; none when there is none.
    engine::Value Rule(std::string_view path) const;

    /// The catalogue's own record of a vehicle or map; none when there is none.
    const engine::Value& Tank(std::int64_t id) const;
    const engine::Value& Map(std::int64_t id) const;

    /// Any JSON file of the folder by its name without ".json"; throws an engine::Error when there is none.
    const engine::Value& File(std::string_view name) const;
    const engine::Value& NewPlayer() const { return newPlayer; }      // what a player begins with
    const engine::Value& Rewards() const { return File("rewards"); }  // what battles pay, and at most
    const engine::Value& BotNames() const { return File("bots"); }
    const engine::Value& RudeWords() const { return File("rude"); }  // for ReadNick

private:
    engine::Value files, options, newPlayer;
};
