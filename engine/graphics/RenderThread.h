// Internal: the thread that owns the OpenGL context. The main thread records calls into a command list, and
// the render thread executes that list while the next frame is simulated. So the driver's work (with a
// software rasterizer, all vertex processing) and the wait for vertical sync don't delay the game.
//
//     Enqueue(glUniform1f, location, 0.5f);                  // returns at once
//     Enqueue(glUniform4fv, location, 1, CopyOf(color));     // pointed-to data is copied into the list
//     RunAndWait([&] { glGetIntegerv(name, &value); });      // for results; stalls, so not every frame
//
// Calls run in the order in which they were made. Everything here is for the main thread only.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <functional>
#include <span>
#include <type_traits>
#include <vector>

namespace engine {

/// Starts the thread and runs `begin` on it. There is one at a time.
void StartRenderThread(const std::function<void()>& begin);
/// Executes what was recorded, then `end`, and joins the thread.
void StopRenderThread(const std::function<void()>& end);

/// Hands what was recorded to the render thread. It waits for the previous list first, so the main thread is
/// at most one frame ahead.
void SubmitCommands();
/// Executes what was recorded, then `action`, on the render thread, and returns after that. `action` may call
/// OpenGL directly and use the caller's variables; it must not throw or call Enqueue.
void RunAndWait(const std::function<void()>& action);

/// A pointer argument whose data is copied into the command list.
struct CopiedBytes {
    std::span<const std::byte> bytes;
};
template <class T>
CopiedBytes CopyOf(std::span<T> values) {
    return {std::as_bytes(values)};
}
template <class T>
CopiedBytes CopyOf(const std::vector<T>& values) {
    return CopyOf(std::span(values));
}
template <class T>
    requires std::is_trivially_copyable_v<T>
CopiedBytes CopyOf(const T& value) {
    return CopyOf(std::span(&value, 1));
}

/// A pointer argument that OpenGL reads as an offset into the bound buffer.
struct BufferOffset {
    std::size_t bytes = 0;
};

/// Recorded calls with their arguments. Its memory is reused from frame to frame.
class CommandList {
public:
    /// The list that the main thread is recording.
    static CommandList& Recording();

    template <class... Parameters, class... Arguments>
    void Add(void (*function)(Parameters...), const Arguments&... arguments) {
        const auto command = [function, ... stored = Store(arguments)](const std::byte* base) {
            function(Load<Parameters>(base, stored)...);
        };
        using Command = decltype(command);
        const auto execute = [](const std::byte* base, std::size_t offset) {
            (*reinterpret_cast<Command*>(base + offset))(base);
        };
        commands.push_back({execute, Append(CopyOf(command).bytes)});
    }

    std::size_t Bytes() const { return data.size(); }
    /// Executes the calls in order and forgets them.
    void Execute();

    /// The bytes that recording this argument would copy.
    static std::size_t CopiedSize(CopiedBytes argument) { return argument.bytes.size(); }
    static std::size_t CopiedSize(const auto&) { return 0; }

    /// Converts an argument, or its stored form in the list at `base`, to what OpenGL takes.
    template <class Parameter, class Argument>
    static Parameter Load([[maybe_unused]] const std::byte* base, const Argument& argument) {
        if constexpr (std::is_same_v<Argument, DataOffset>)
            return reinterpret_cast<Parameter>(base + argument.bytes);
        else if constexpr (std::is_same_v<Argument, CopiedBytes>)
            return reinterpret_cast<Parameter>(argument.bytes.data());
        else if constexpr (std::is_same_v<Argument, BufferOffset>)
            return reinterpret_cast<Parameter>(argument.bytes);
        else
            return static_cast<Parameter>(argument);
    }

private:
    struct Entry {
        void (*execute)(const std::byte* base, std::size_t offset);
        std::size_t offset;
    };
    /// Where copied data lies. An offset, because `data` moves when it grows.
    struct DataOffset {
        std::size_t bytes;
    };

    /// Returns the offset of the copy, which is aligned for any argument.
    std::size_t Append(std::span<const std::byte> bytes);

    DataOffset Store(CopiedBytes argument) { return {Append(argument.bytes)}; }
    template <class T>
    static T Store(const T& argument) {
        static_assert(!std::is_pointer_v<T>, "the pointer would dangle: use CopyOf or BufferOffset");
        return argument;
    }

    std::vector<Entry> commands;
    std::vector<std::byte> data;
};

/// A list that grows beyond this, as while a map's meshes are uploaded, is submitted before its frame ends.
constexpr std::size_t kMaxCommandListBytes = 1 << 19;

/// Records a call of an OpenGL function. One whose data alone would overfill the list is executed at once:
/// waiting is cheaper than a second copy of megabytes.
template <class... Parameters, class... Arguments>
void Enqueue(void (*function)(Parameters...), const Arguments&... arguments) {
    if ((CommandList::CopiedSize(arguments) + ... + 0) > kMaxCommandListBytes)
        RunAndWait([&] { function(CommandList::Load<Parameters>(nullptr, arguments)...); });
    else
        CommandList::Recording().Add(function, arguments...);
}

}  // namespace engine
