/*
 * Loads packed assets and scenes, either over several frames or at once. References are loaded
 * first, then the bytes are read and parsed into a maker, and the maker creates the asset and
 * caches it in its bundle slot. The slots are shared by both ways of loading, so a finished asset
 * is reused and a second Load joins the one in progress. The byte counter limits how much prepared
 * data piles up, and the FrameBudget spreads the creation of objects over frames.
 */
#include "engine/content/AssetLoading.h"

#include <chrono>

#include "engine/base/Lockstep.h"
#include "engine/content/AssetPlaceholder.h"
#include "engine/content/TreeReader.h"
#include "engine/scene/Workers.h"
#include "engine/scene/World.h"

ENGINE_MEMBERS(engine::SceneFile, engine::Asset) {}

namespace engine {
namespace {

// Resolves the numbers in packed data against the assets already loaded, whose order must match
// the reference list in the bundle's index.
class LoadedReferences final : public References {
public:
    explicit LoadedReferences(std::vector<std::shared_ptr<Asset>> assets) : assets(std::move(assets)) {}

    Object* FindObject(const Value& reference, const WantedType&) override {
        if (!reference.IsNone()) throw Error("an asset can't refer to objects of a scene");
        return nullptr;
    }
    std::shared_ptr<Asset> FindAsset(const Value& reference, const WantedType& wanted) override {
        if (reference.IsNone() || reference.ToLong() == -1) return nullptr;
        // A part of an asset is [number, name].
        const auto number =
            static_cast<std::size_t>((reference.IsList() ? reference[0] : reference).ToLong(-1));
        // A reference that isn't a number became -1, which as std::size_t is larger than any list
        // and so fails the bounds check.
        std::shared_ptr<Asset> found = number < assets.size() ? assets[number] : nullptr;
        // Whoever uses a part keeps the whole, or ReleaseUnused would drop it and the next scene would load a second one.
        if (found && reference.IsList()) {
            const std::shared_ptr<Asset> part = found->Part(reference[1].ToText());
            // The aliasing constructor makes a pointer to the part that counts as a user of the
            // whole asset.
            found = part ? std::shared_ptr<Asset>(found, part.get()) : nullptr;
        }
        if (!found || !wanted.fits(*found))
            ThrowWrongField(reference, "the number of an asset of the right class");
        return found;
    }

private:
    std::vector<std::shared_ptr<Asset>> assets;
};

// Back pressure: the bytes that workers have read and the main thread has yet to turn into assets.
constexpr std::uint64_t kMaxBytesWaiting = 32 << 20;
std::uint64_t bytesWaiting = 0;

// Lives in the coroutine frame of LoadLater, so the bytes are given back whether the load finishes
// or throws.
struct WaitingBytes {
    explicit WaitingBytes(std::uint64_t size) : size(size) { bytesWaiting += size; }
    ~WaitingBytes() { bytesWaiting -= size; }
    WaitingBytes(const WaitingBytes&) = delete;
    const std::uint64_t size;
};

/// Sets an asset's flag while its references are resolved; entering it twice means a cycle.
class CycleGuard {
public:
    // Both checks come before any change: a constructor that throws runs no destructor, so the
    // outer guard's mark and depth stay right.
    CycleGuard(bool& mark, const std::string& path) : mark(mark) {
        if (mark) throw Error(path + " refers to itself");
        if (depth == kMaxDepth) throw Error(path + " is at the end of too long a chain of references");
        mark = true;
        ++depth;
    }
    ~CycleGuard() {
        mark = false;
        --depth;
    }
    CycleGuard(const CycleGuard&) = delete;

private:
    static constexpr int kMaxDepth = 100;  // each takes room on the stack
    static inline int depth = 0;
    bool& mark;
};

const AssetKind templates(Template::Class(), [](std::span<const std::byte> bytes) -> AssetMaker {
    return [packed = ParsePackedJson(bytes)](References& references) {
        return std::make_shared<Template>(TreeReader(packed, references).ReadAll());
    };
});

}  // namespace

// The first call in a new frame resets the time, so check this before Spend. A piece begun just
// under the limit still runs to its end and may exceed it. In lockstep the budget never counts as
// spent, so loading doesn't depend on the speed of the machine.
bool FrameBudget::IsSpent() {
    const std::int64_t now = World::Current().FrameCount();
    if (frame != now) spent = 0;
    frame = now;
    return spent >= secondsPerFrame && !Lockstep::IsOn();
}

double FrameBudget::Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

Task<std::shared_ptr<Asset>> AssetLoading::Load() const {
    if (Slot().loading) return Slot().loading;
    // Covers the part of LoadLater that runs before its first wait, which includes calling Load on
    // the references. If A needs B and B needs A, the second Load of A finds no task in the slot
    // yet and fails here.
    const CycleGuard guard(Slot().isResolving, Packed().path);
    const auto task = LoadLater(*this);
    // A finished task must not be stored, since nothing would clear it afterwards: End has already
    // run, or was never reached.
    if (!task.IsDone()) Slot().loading = task;
    return task;
}

// Takes its asset by value because the coroutine outlives the caller's object; the copy also keeps
// the bundle and its slot alive.
Task<std::shared_ptr<Asset>> AssetLoading::LoadLater(AssetLoading self) {
    if (self.Slot().asset) co_return self.Slot().asset;
    // Clears the slot on success and failure alike, so that a failed load can be tried again.
    const struct End {
        ~End() { slot.loading = {}; }
        Bundle::Slot& slot;
    } end{self.Slot()};
    // Comes before the bytes are counted. An asset that held its share while waiting for
    // references could block those very references.
    const Assets references = co_await LoadReferences(self);
    const std::uint64_t size = self.Packed().size;
    // With 10 MiB waiting, 22 MiB more may start but 23 must wait. An asset above the limit still
    // gets through once nothing else is waiting.
    while (bytesWaiting > 0 && bytesWaiting + size > kMaxBytesWaiting)
        co_await NextFrame();
    const WaitingBytes waiting(size);
    const AssetMaker make = co_await RunOnWorker([self] { return self.Read(); });
    const std::shared_ptr<FrameBudget> budget = Content::Current().budget;
    while (budget->IsSpent())
        co_await NextFrame();
    // LoadNow may have loaded it in the meantime.
    if (self.Slot().asset) co_return self.Slot().asset;
    co_return budget->Spend([&] { return self.Make(make, references); });
}

// FindReference is inside the try, so a reference that no bundle has gets a placeholder just like
// a damaged one.
Task<std::shared_ptr<Asset>> AssetLoading::LoadReference(AssetLoading self, PackedReference reference) {
    try {
        co_return co_await self.FindReference(reference).Load();
    } catch (const Error& error) {
        if (auto placeholder = AssetPlaceholder::For(reference.assetClass, reference.path, error.what()))
            co_return placeholder;
        throw;
    }
}

std::shared_ptr<Asset> AssetLoading::LoadReferenceNow(const PackedReference& reference) const {
    try {
        return FindReference(reference).LoadNow();
    } catch (const Error& error) {
        if (auto placeholder = AssetPlaceholder::For(reference.assetClass, reference.path, error.what()))
            return placeholder;
        throw;
    }
}

Task<AssetLoading::Assets> AssetLoading::LoadReferences(AssetLoading self) {
    std::vector<Task<std::shared_ptr<Asset>>> tasks;
    // Starts every load before waiting for one, so they overlap. The results keep the order of the
    // references, which their numbers rely on.
    for (const PackedReference& reference : self.Packed().references)
        tasks.push_back(LoadReference(self, reference));
    co_return co_await All(std::move(tasks));
}

Task<AssetLoading::Assets> AssetLoading::All(std::vector<Task<std::shared_ptr<Asset>>> tasks) {
    Assets assets;
    std::exception_ptr failure;
    for (const auto& task : tasks) {
        try {
            assets.push_back(co_await task);
        } catch (...) {
            // Goes on waiting for the others, so none is still running when the first failure is
            // reported.
            if (!failure) failure = std::current_exception();
        }
    }
    if (failure) std::rethrow_exception(failure);
    co_return assets;
}

// Doesn't join a load in progress but does the work itself; LoadLater then finds the asset in the
// slot and drops its own result.
std::shared_ptr<Asset> AssetLoading::LoadNow() const {
    if (Slot().asset) return Slot().asset;
    const CycleGuard guard(Slot().isResolving, Packed().path);
    Assets references;
    for (const PackedReference& reference : Packed().references)
        references.push_back(LoadReferenceNow(reference));
    return Make(Read(), std::move(references));
}

Task<NewTree> AssetLoading::LoadTree(AssetLoading scene) {
    // Requested before the references are awaited, so reading the scene and loading what it needs
    // can overlap.
    const auto reading = RunOnWorker([scene] {
        const std::vector<std::byte> bytes = scene.bundle->file->Read(scene.Packed());
        return scene.Guard([&] { return ParsePackedJson(bytes); });
    });
    LoadedReferences references(co_await LoadReferences(scene));
    TreeReader reader(co_await reading, references);
    const std::shared_ptr<FrameBudget> budget = Content::Current().budget;
    for (bool more = true; more;) {
        while (budget->IsSpent())
            co_await NextFrame();
        more = budget->Spend([&] {
            return scene.Guard([&] {
                bool left = true;
                // Up to 50 steps are timed as one piece, and the budget is checked only between
                // pieces. Fewer steps would spread the work more evenly but check the clock more
                // often.
                for (int steps = 0; left && steps < 50; ++steps)
                    left = reader.Step();
                return left;
            });
        });
    }
    co_return reader.Take();
}

AssetLoading AssetLoading::FindReference(const PackedReference& reference) const {
    return Guard([&] {
        const std::optional<AssetLoading> asset = Content::Current().Find(reference, bundle);
        if (!asset) throw Error("it needs " + reference.path + ", and no open bundle has it");
        return *asset;
    });
}

AssetMaker AssetLoading::Read() const {
    const std::vector<std::byte> bytes = bundle->file->Read(Packed());
    return Guard([&] {
        const ClassInfo* const assetClass = Slot().assetClass;
        // An unknown class fails here, when the asset is used, and not when the bundle is opened.
        if (!assetClass) throw Error("there is no kind of asset " + Packed().assetClass);
        return AssetKind::ReadAsset(*assetClass, bytes);
    });
}

std::shared_ptr<Asset> AssetLoading::Make(const AssetMaker& make, Assets assets) const {
    return Guard([&] {
        LoadedReferences references(std::move(assets));
        const std::shared_ptr<Asset> asset = make(references);
        // OnLoad may use the path, so it is set first. The slot is filled last: an asset that
        // OnLoad rejects is never cached.
        asset->SetPath(Packed().path);
        asset->OnLoad();
        return Slot().asset = asset;
    });
}

bool AssetLoading::ReleaseUnused(Bundle& bundle) {
    bool released = false;
    for (Bundle::Slot& slot : bundle.slots) {
        // A count of 1 is the slot itself. Freeing an asset also lets go of those it refers to,
        // and their slots may already have been passed: with a texture in slot 0 and its mesh in
        // slot 1, the first call frees the mesh, the second the texture, and the third returns
        // false.
        if (!slot.asset || slot.asset.use_count() > 1) continue;
        slot.asset = nullptr;
        released = true;
    }
    return released;
}

}  // namespace engine
