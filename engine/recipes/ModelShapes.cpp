// The single shapes of models: "box", "cylinder", "hull" ...
#include <algorithm>
#include <array>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Object.h"
#include "engine/base/Random.h"
#include "engine/recipes/ModelParts.h"

namespace engine {
namespace {

// Turns one recipe step into faces at the end of `parts`. Closed convex shapes go through
// Polyhedron and AddPolyhedron, which bevels them; the other shapes hand their faces to `parts`
// directly, with their own normals where they should look round. Each shape is built around or
// near the origin, and several steps depend on that because they read a direction straight from a
// vertex position.
class ShapeBuilder {
public:
    ShapeBuilder(ModelParts& parts, const ModelStyle& style) : parts(parts), style(style) {}

    // Returns false, with nothing added, when the word names no shape. A shape with invalid points
    // throws instead.
    bool Add(const RecipeStep& step) {
        const std::string& word = step.Word();
        // The cast truncates, so 7.9 gives 7 sides. Only cylinders and lathes get this value; a
        // tube reads the option itself, with a default of its own.
        const int sides = std::clamp(static_cast<int>(step.Option("sides", 12)), 3, 64);
        // A plain box and a tapered one both end as eight corners in Polyhedron::Around, so
        // "bevel" works alike on both.
        if (word == "box")
            AddPolyhedron(step.Has("top") ? Tapered(step)
                                          : Polyhedron::Box({step.Number(0), step.Number(1), step.Number(2)}),
                          step);
        else if (word == "cylinder")
            AddCylinder(step, sides);
        else if (word == "hull")
            AddHull(step);
        else if (word == "extrude")
            AddExtruded(step);
        else if (word == "lathe")
            AddLathe(step, sides);
        else if (word == "sphere")
            AddSphere(step, 0);
        else if (word == "rock")
            AddSphere(step, step.Option("bumps", 0.25f));
        else if (word == "tube")
            AddTube(step);
        else if (word == "belt")
            AddBelt(step);
        else if (word == "panel")
            AddPanel(step);
        else if (word == "blade")
            AddBlade(step);
        else if (word == "foliage")
            AddFoliage(step);
        else
            return false;
        return true;
    }

private:
    // The order of the points doesn't matter, since Polyhedron::Around finds the faces itself.
    // Points inside the body end up on no face.
    void AddHull(const RecipeStep& step) {
        std::vector<Vector3> vertices;
        for (const auto& point : step.Points())
            vertices.push_back(Point3(point));
        AddPolyhedron(Polyhedron::Around(vertices), step);
    }

    // Takes its own copy because Bevel cuts it. The bevel has to come before parts.Add, which is
    // given the finished faces.
    void AddPolyhedron(Polyhedron polyhedron, const RecipeStep& step) {
        if (const float bevel = step.Option("bevel", 0); bevel > 0) polyhedron.Bevel(bevel);
        parts.Add(polyhedron, style);
    }

    // The exact count is checked so that a point with a missing or surplus number stops the build
    // instead of shifting the shape.
    static Vector3 Point3(const std::vector<float>& point) {
        if (point.size() != 3) throw Error("a point here has three numbers");
        return {point[0], point[1], point[2]};
    }
    static Vector2 Point2(const std::vector<float>& point) {
        if (point.size() != 2) throw Error("a point here has two numbers");
        return {point[0], point[1]};
    }

    // The lower four corners keep the full size, while the upper four are scaled in x and z and
    // then moved along z. "box 2 1 4 top 0.5" has lower corners at x ±1, z ±2 and upper ones at x
    // ±0.5, z ±1, because the depth factor falls back to that of x. Upper corners that coincide
    // are welded by Around, which makes a wedge or a pyramid.
    Polyhedron Tapered(const RecipeStep& step) const {
        const Vector3 half = Vector3{step.Number(0), step.Number(1), step.Number(2)} / 2;
        const Vector3 top = step.Vector("top", Vector3::One(), true);
        const float depth = step.Option("top", top.x, 1);
        const Vector3 moved = {0, 0, step.Option("top", 0, 2)};
        std::vector<Vector3> vertices;
        for (const float x : {-half.x, half.x}) {
            for (const float z : {-half.z, half.z}) {
                vertices.push_back({x, -half.y, z});
                vertices.push_back(Vector3{x * top.x, half.y, z * depth} + moved);
            }
        }
        return Polyhedron::Around(vertices);
    }

    void AddCylinder(const RecipeStep& step, int sides) {
        const float radius = step.Number(0), top = step.Option("top", radius);
        // Remembers where this cylinder's faces begin, so that the loop below leaves earlier
        // shapes alone.
        const std::size_t first = parts.faces.size();
        AddPolyhedron(Polyhedron::Cylinder(radius, top, step.Number(1), sides), step);
        // Below eight sides the facets are meant to be seen, unless the step says "smooth".
        if (!step.Has("smooth") && sides < 8) return;
        // Smooth normals around the side; the caps stay flat.
        const float slope = (radius - top) / std::max(step.Number(1), 0.001f);
        // `slope` tilts the normals of a cone: radius 1, top 0.5 and height 1 give 0.5, and the
        // normal (1, 0.5) is at right angles to the side's line (-0.5, 1).
        for (std::size_t i = first; i < parts.faces.size(); ++i) {
            ModelFace& face = parts.faces[i];
            for (std::size_t c = 0; c < face.vertices.size(); ++c) {
                const Vector3 n = face.normals[c], p = face.vertices[c];
                // Tells the caps by their steep normals. The strips of a bevel lie below this
                // limit and take the normals of the side, which rounds them into it.
                if (std::abs(n.y) > 0.95f) continue;
                // The direction comes from the position relative to the y axis, so this works only
                // before the part is moved. At the tip of a cone x and z are 0 and the normal
                // becomes straight up.
                face.normals[c] = Normalized(Normalized(Vector3{p.x, 0, p.z}) + Vector3::Up() * slope);
            }
        }
    }

    /// The space of an "extrude": its outline lies in the x-y plane and is extruded along z; "along x" uses z-y,
    /// "along y" x-z.
    struct ExtrusionSpace {
        // "x" or "y"; other text, or none, means z.
        std::string_view along;
        Vector3 operator()(Vector2 p, float depth) const {
            if (along == "x") return {depth, p.y, p.x};
            return along == "y" ? Vector3{p.x, depth, p.y} : Vector3{p.x, p.y, depth};
        }
        // Both of these swap two axes, which turns the space inside out: corners that ran
        // counter-clockwise seen from outside then run clockwise, and have to be reversed.
        bool IsMirrored() const { return along == "x" || along == "y"; }
    };

    /// Positive when the path through the points turns counter-clockwise.
    static float Turn(Vector2 a, Vector2 b, Vector2 c) {
        // Twice the signed area of the triangle a, b, c, so 0 means that the three lie on one
        // line.
        return (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    }

    // The direction matters to the callers: the inset, the test for convexity and the ear clipping
    // all take the inside to be on the left of each edge.
    static std::vector<Vector2> CounterClockwiseOutline(const RecipeStep& step) {
        std::vector<Vector2> outline;
        for (const auto& point : step.Points())
            outline.push_back(Point2(point));
        if (outline.size() < 3) throw Error("an outline needs three points");
        // Sums the signed triangles between the origin and each edge. The unit square from (0,0)
        // by way of (1,0) and (1,1) gives 0 + 1 + 1 + 0 = 2, positive and so counter-clockwise.
        float area = 0;
        for (std::size_t i = 0; i < outline.size(); ++i)
            area += Turn({}, outline[i], outline[(i + 1) % outline.size()]);
        if (area < 0) std::ranges::reverse(outline);
        return outline;
    }

    // A convex outline becomes a Polyhedron, whose edges Bevel can cut. Polyhedron::Around would
    // fill the notches of a concave one, so that is put together face by face, with `cap` as its
    // bevelled ends.
    void AddExtruded(const RecipeStep& step) {
        const std::vector<Vector2> outline = CounterClockwiseOutline(step);
        const ExtrusionSpace place = {step.Text("along")};
        // The factor 0.7 matches what Polyhedron::Bevel takes off at a right angle: a width of 0.1
        // moves the edge back by about 0.07 on both sides.
        const float half = step.Number(0) / 2, inset = step.Option("bevel", 0) * 0.7f;
        const std::size_t count = outline.size();
        std::vector<Vector2> cap = outline;  // the ends, inset for the bevel
        bool isConvex = true;
        for (std::size_t i = 0; i < count; ++i) {
            const Vector2 a = outline[(i + count - 1) % count], b = outline[i], c = outline[(i + 1) % count];
            const Vector2 in = Normalized(b - a), out = Normalized(c - b);
            // `normal` points inwards from the edge before the corner, and `miter` halves the
            // angle between the normals of both edges.
            const Vector2 normal = {-in.y, in.x}, miter = Normalized(normal + Vector2{-out.y, out.x});
            // Dividing by the cosine moves both edges in by the same inset: at a square corner it
            // is 0.71, so the corner itself moves 1.41 times as far. The limit of 0.3 stops thin
            // spikes from shooting across the outline.
            cap[i] = b + miter * (inset / std::max(Dot(miter, normal), 0.3f));
            // The small tolerance lets points along a straight edge still count as convex.
            isConvex &= Turn({}, in, out) > -1e-4f;
        }
        if (!isConvex) return AddConcavePrism(outline, cap, half, inset, place);
        std::vector<Vector3> vertices;
        for (const Vector2 p : outline)
            vertices.insert(vertices.end(), {place(p, -half), place(p, half)});
        AddPolyhedron(Polyhedron::Around(vertices), step);
    }

    // Builds the walls, the optional bevel strips and both ends as separate faces. Only the rims
    // of the two ends are bevelled here; the edges along the depth stay sharp.
    void AddConcavePrism(const std::vector<Vector2>& outline, const std::vector<Vector2>& cap, float half,
                         float inset, ExtrusionSpace place) {
        ModelStyle bevel = style;
        // Mixes in white by the style's `edge`. The target has the style's own alpha, so
        // transparency is unchanged.
        bevel.color = Lerp(style.color, {1, 1, 1, style.color.a}, style.edge);
        // The corners below are listed as for "along z". This one place reverses them for the
        // mirrored axes, so that faces still look outwards.
        const auto add = [&](std::vector<Vector3> vertices, const ModelStyle& look) {
            if (place.IsMirrored()) std::ranges::reverse(vertices);
            parts.Add(std::move(vertices), look);
        };
        // The walls stop short of both ends by the inset, and the strips bridge the rest: half 0.5
        // and inset 0.07 end the walls at ±0.43.
        const float depth = half - inset;
        for (std::size_t i = 0; i < outline.size(); ++i) {
            const std::size_t next = (i + 1) % outline.size();
            const Vector2 a = outline[i], b = outline[next];
            add({place(a, -depth), place(b, -depth), place(b, depth), place(a, depth)}, style);
            // Without an inset `cap` equals the outline and the strips would have no area.
            if (inset <= 0) continue;
            add({place(a, depth), place(b, depth), place(cap[next], half), place(cap[i], half)}, bevel);
            add({place(b, -depth), place(a, -depth), place(cap[i], -half), place(cap[next], -half)}, bevel);
        }
        // One triangulation serves both ends. The far one takes its corners in reverse, because it
        // looks the other way.
        for (const auto& [a, b, c] : Triangulated(cap)) {
            add({place(cap[a], half), place(cap[b], half), place(cap[c], half)}, style);
            add({place(cap[c], -half), place(cap[b], -half), place(cap[a], -half)}, style);
        }
    }

    /// Triangulates a counter-clockwise outline by ear clipping.
    static std::vector<std::array<std::size_t, 3>> Triangulated(const std::vector<Vector2>& outline) {
        // Indices of the corners that aren't cut off yet, still in order around the outline. Each
        // pass removes one, so n corners give n - 2 triangles.
        std::vector<std::size_t> left(outline.size());
        for (std::size_t i = 0; i < left.size(); ++i)
            left[i] = i;
        std::vector<std::array<std::size_t, 3>> triangles;
        while (left.size() > 3) {
            bool found = false;
            for (std::size_t i = 0; i < left.size() && !found; ++i) {
                const std::size_t a = left[(i + left.size() - 1) % left.size()], b = left[i],
                                  c = left[(i + 1) % left.size()];
                // A corner that bends inwards or lies on a straight line can't be an ear.
                if (Turn(outline[a], outline[b], outline[c]) <= 0) continue;
                // Another corner inside the triangle means that cutting here would cover space
                // outside the outline. Corners exactly on its border don't count as inside.
                const bool empty = std::none_of(left.begin(), left.end(), [&](std::size_t p) {
                    return p != a && p != b && p != c && Turn(outline[a], outline[b], outline[p]) > 0 &&
                           Turn(outline[b], outline[c], outline[p]) > 0 &&
                           Turn(outline[c], outline[a], outline[p]) > 0;
                });
                if (!empty) continue;
                triangles.push_back({a, b, c});
                left.erase(left.begin() + static_cast<std::ptrdiff_t>(i));
                found = true;
            }
            // Without an ear the loop would run forever, so this is also its way out.
            if (!found) throw Error("the outline crosses itself");
        }
        triangles.push_back({left[0], left[1], left[2]});
        return triangles;
    }

    // Spins the profile around the y axis, one quad for each segment and side. Normals are shared
    // around the axis but not between segments, so the surface is round while the bends of the
    // profile stay sharp.
    void AddLathe(const RecipeStep& step, int sides) {
        // Points are radius and height, from the lower end up.
        std::vector<Vector2> profile;
        for (const auto& point : step.Points())
            profile.push_back(Point2(point));
        if (profile.size() < 2) throw Error("a profile needs two points");
        // "jagged 0.3" pulls these meridians in to 0.7 of the radius, which makes a star of the
        // cross-section.
        const float notch = 1 - step.Option("jagged", 0);  // the radius of every second meridian
        for (std::size_t i = 0; i + 1 < profile.size(); ++i) {
            // `side` is the segment turned by a right angle. It points away from the axis when the
            // profile climbs: from (1, 0) to (0.5, 1) it is (1, 0.5) before normalizing. A profile
            // from the top down would look inwards.
            const Vector2 a = profile[i], b = profile[i + 1],
                          side = Normalized(Vector2{b.y - a.y, a.x - b.x});
            for (int s = 0; s < sides; ++s) {
                const auto out = [&](int step) {
                    const float turn = step * 2 * kPi / sides;
                    return Vector3{std::sin(turn), 0, std::cos(turn)};
                };
                const Vector3 u = out(s), v = out(s + 1), up = Vector3::Up();
                // The wrap by `sides` comes before the test for odd, so the last quad ends on the
                // radius of meridian 0. With 5 sides, meridian 5 would otherwise count as odd and
                // be notched, leaving a gap.
                const Vector3 left = u * (s % 2 ? notch : 1), right = v * ((s + 1) % sides % 2 ? notch : 1);
                std::vector<Vector3> vertices = {left * a.x + up * a.y, right * a.x + up * a.y,
                                                 right * b.x + up * b.y, left * b.x + up * b.y};
                std::vector<Vector3> normals = {u * side.x + up * side.y, v * side.x + up * side.y,
                                                v * side.x + up * side.y, u * side.x + up * side.y};
                // Quads that touch the axis degenerate to triangles.
                for (const int gone : {a.x == 0 ? 1 : -1, b.x == 0 ? 2 : -1}) {
                    if (gone < 0) continue;
                    // Vertex 2 may have slid down to 1 when vertex 1 was removed. The last but one
                    // is right in both cases: 4 - 2 = 2, or 3 - 2 = 1.
                    const int at = gone == 2 ? static_cast<int>(vertices.size()) - 2 : gone;
                    vertices.erase(vertices.begin() + at);
                    normals.erase(normals.begin() + at);
                }
                // A segment with both ends on the axis has only two vertices left and draws
                // nothing.
                if (vertices.size() >= 3) parts.Add(std::move(vertices), std::move(normals), style);
            }
        }
    }

    void AddSphere(const RecipeStep& step, float bumps) {
        // An icosphere: a subdivided icosahedron
        const float g = (1 + std::sqrt(5.0f)) / 2;
        std::vector<Vector3> vertices;
        // The twelve corners are three golden rectangles at right angles to each other. Their size
        // doesn't matter, because `place` uses only directions.
        for (const float a : {-1.0f, 1.0f}) {
            for (const float b : {-g, g}) {
                vertices.push_back({0, a, b});
                vertices.push_back({a, b, 0});
                vertices.push_back({b, 0, a});
            }
        }
        struct Triangle {
            Vector3 a, b, c;
        };
        std::vector<Triangle> triangles;
        // Polyhedron::Around finds the 20 triangles, already facing outwards.
        for (const Polyhedron::Face& face : Polyhedron::Around(vertices).faces)
            triangles.push_back({face.vertices[0], face.vertices[1], face.vertices[2]});
        // Each cut makes four triangles of one: 20 become 80 with one cut, 320 with two and 5120
        // with the limit of four. Bumpy balls default to fewer cells, so that their facets show.
        const int cuts = std::clamp(static_cast<int>(step.Option("cells", bumps > 0 ? 1 : 2)), 0, 4);
        for (int cut = 0; cut < cuts; ++cut) {
            std::vector<Triangle> finer;
            for (const auto& [a, b, c] : triangles) {
                // Two triangles that share an edge compute the same point in its middle, so no
                // cracks open between them.
                const Vector3 ab = Normalized(a + b), bc = Normalized(b + c), ca = Normalized(c + a);
                for (const Triangle& t : {Triangle{a, ab, ca}, {ab, b, bc}, {ca, bc, c}, {ab, bc, ca}})
                    finer.push_back(t);
            }
            triangles = std::move(finer);
        }
        // The seed only shifts where the noise is read, so the same seed gives the same rock.
        const float seed = step.Option("seed", 1) * 17.31f, radius = step.Number(0);
        // Depends on nothing but the direction of p, so triangles that share a corner still meet
        // there after the bumps. With bumps 0 the factor is 1; noise 0.5 with bumps 0.25 gives
        // 1.25 times the radius.
        const auto place = [&](Vector3 p) {
            p = Normalized(p);
            const float noise = PerlinNoise(p.x * 1.3f + seed, p.y * 1.7f + p.z * 1.1f + seed) +
                                PerlinNoise(p.z * 1.5f - seed, p.x * 1.2f - p.y * 1.9f + seed) - 1;
            return p * (radius * (1 + noise * bumps * 2));
        };
        for (const auto& [a, b, c] : triangles) {
            // The smooth normals are those of the plain ball, not of the bumps, which softens the
            // relief.
            if (step.Has("smooth"))
                parts.Add({place(a), place(b), place(c)}, {Normalized(a), Normalized(b), Normalized(c)},
                          style);
            else
                parts.Add({place(a), place(b), place(c)}, style);
        }
    }

    // One face in the x-y plane. By the order of its corners it looks towards -z.
    void AddPanel(const RecipeStep& step) {
        const float x = step.Number(0) / 2, y = step.Number(1) / 2;
        parts.Add({{-x, -y, 0}, {-x, y, 0}, {x, y, 0}, {x, -y, 0}}, style);
    }

    /// Two-sided, and lit like the ground that it grows from, so that grass doesn't flicker between light and dark.
    void AddBlade(const RecipeStep& step) {
        constexpr float kRootOcclusion = 0.55f;
        const float half = step.Number(0) / 2;
        // The tip comes first and may lean along z; the two root corners follow.
        std::vector<Vector3> vertices = {{0, step.Number(1), step.Number(2, 0)}, {-half, 0, 0}, {half, 0, 0}};
        for (int side = 0; side < 2; ++side) {
            parts.Add(vertices, std::vector(3, Vector3::Up()), style);
            // In the order of the vertices: the tip is fully lit and the roots are darker. It fits
            // both sides, because the swap below leaves the tip in its place.
            parts.faces.back().occlusion = {1, kRootOcclusion, kRootOcclusion};
            // Swapping the roots reverses the winding, so the second face looks the other way.
            std::swap(vertices[1], vertices[2]);
        }
    }

    /// A ball that is covered with leaves. All normals point away from its centre, so it shades as one soft
    /// volume.
    void AddFoliage(const RecipeStep& step) {
        const int count = std::clamp(static_cast<int>(step.Option("leaves", 0)), 0, 1000);
        const std::size_t first = parts.faces.size();
        // The ball is the core under the leaves, and even without "leaves" it stands as a plain
        // bush.
        AddSphere(step, step.Option("bumps", 0.12f));
        for (ModelFace& face : std::span(parts.faces).subspan(first)) {
            for (std::size_t i = 0; i < face.vertices.size(); ++i) {
                // Replaces the normals from AddSphere with directions from the origin, which is
                // the ball's centre as long as nothing has moved it.
                face.normals[i] = Normalized(face.vertices[i]);
                // Leaves shade the core, so it gets darker when there are some: its top has 0.7
                // instead of 0.95.
                face.occlusion.push_back(SkyExposure(face.normals[i]) * (count > 0 ? 0.7f : 0.95f));
                face.colors.push_back(style.color);
            }
        }
        // Seeded from the step, so the same text grows the same leaves.
        Random random(static_cast<std::uint64_t>(step.Option("seed", 1)));
        for (int i = 0; i < count; ++i) {
            // A Fibonacci lattice spreads them evenly.
            constexpr float kGoldenAngle = 2.399963f;
            // y runs from almost 1 down to about -0.85, which leaves the underside bare. `ring` is
            // the radius of the unit sphere at that height.
            const float y = 1 - 1.85f * (i + 0.5f) / count, ring = std::sqrt(1 - y * y);
            const Vector3 out = {std::cos(i * kGoldenAngle) * ring, y, std::sin(i * kGoldenAngle) * ring};
            // The varying distance from the centre breaks up the round silhouette.
            AddLeaf(out * (step.Number(0) * random.Float(0.92f, 1.12f)), step.Number(1), random);
        }
    }

    // 1 for a normal that points up, 0.75 sideways and 0.5 down.
    static float SkyExposure(Vector3 normal) { return 0.75f + 0.25f * normal.y; }

    /// A rhombus that faces roughly away from the origin.
    void AddLeaf(Vector3 center, float halfLength, Random& random) {
        // Braces evaluate from left to right, so x, y and z are drawn in a fixed order. The
        // arguments of a function call would have no such guarantee, and the result could differ
        // between compilers.
        const auto jitter = [&] {
            return Vector3{random.Float(-1, 1), random.Float(-1, 1), random.Float(-1, 1)};
        };
        const Vector3 out = Normalized(center), facing = Normalized(out + jitter() * 0.8f);
        // The cross product with a random vector spins the leaf within its own plane. `across`
        // starts at the length of `along`, as `facing` is a unit vector at right angles to it, and
        // is cut to 0.65 of that.
        const Vector3 along = Normalized(Cross(facing, jitter())) * halfLength,
                      across = Cross(facing, along) * 0.65f;
        // Leans the shading normal back towards the direction from the centre, so that the leaves
        // blend into one volume despite their tilt.
        const Vector3 normal = Normalized(out * 2 + facing);
        parts.Add({center + along, center + across, center - along, center - across}, std::vector(4, normal),
                  style);
        parts.faces.back().occlusion.assign(4, SkyExposure(normal));
    }

    // Sets a ring of vertices at each point of the path and joins neighbouring rings with quads.
    // The frame of a ring is carried over from the one before, which keeps the tube from twisting.
    void AddTube(const RecipeStep& step) {
        std::vector<Vector3> path;
        for (const auto& point : step.Points())
            path.push_back(Point3(point));
        if (path.size() < 2) throw Error("a tube needs two points");
        const int sides = static_cast<int>(step.Option("sides", 6));
        std::vector<std::vector<Vector3>> rings, normals;
        Vector3 right;
        for (std::size_t i = 0; i < path.size(); ++i) {
            // The first and last points have one segment only, so it serves as both `before` and
            // `after` there.
            const Vector3 before = Normalized(i ? path[i] - path[i - 1] : path[1] - path[0]);
            const Vector3 after =
                Normalized(i + 1 < path.size() ? path[i + 1] - path[i] : path[i] - path[i - 1]);
            const Vector3 ahead = Normalized(before + after);
            // Up can't start the frame of a path that is itself nearly vertical, because the cross
            // product would shrink to nothing.
            if (i == 0)
                right = Normalized(Cross(std::abs(ahead.y) < 0.9f ? Vector3::Up() : Vector3::Right(), ahead));
            // By way of the segment: two right angles in one plane turn `ahead` into the old `right`.
            right = right - before * Dot(right, before);
            // What is left is at right angles to `ahead`, so the ring lies in the plane that
            // halves the corner.
            right = Normalized(right - ahead * Dot(right, ahead));
            const Vector3 up = Cross(ahead, right);
            // A tilted ring would pinch the tube. At a right-angled corner the cosine is 0.71 and
            // the ring grows 1.41 times; the limit of 0.3 tames hairpins.
            const float wide = step.Number(0) / std::max(Dot(ahead, before), 0.3f);  // corners keep the width
            auto& ring = rings.emplace_back();
            auto& normal = normals.emplace_back();
            for (int s = 0; s < sides; ++s) {
                // The half step puts flat sides rather than edges towards `right` and `up`: four
                // sides have their corners at 45, 135, 225 and 315 degrees.
                const float turn = (s + 0.5f) * 2 * kPi / sides;
                normal.push_back(right * std::cos(turn) + up * std::sin(turn));
                ring.push_back(path[i] + normal.back() * wide);
            }
        }
        for (std::size_t i = 0; i + 1 < rings.size(); ++i) {
            for (int s = 0; s < sides; ++s) {
                const int t = (s + 1) % sides;
                parts.Add({rings[i][s], rings[i][t], rings[i + 1][t], rings[i + 1][s]},
                          {normals[i][s], normals[i][t], normals[i + 1][t], normals[i + 1][s]}, style);
            }
        }
        // The rings turn counter-clockwise around the direction of the path, so the last one looks
        // forwards as it is and the first must be reversed.
        parts.Add(rings.back(), style);
        parts.Add(std::vector<Vector3>(rings.front().rbegin(), rings.front().rend()), style);
    }

    // Works in a plane whose x is the model's z, and widens the result along the model's x at the
    // end. The path is the inner line of the belt, and `outer` lies one thickness outside it.
    void AddBelt(const RecipeStep& step) {
        // Around wheels that stand at z, y with a radius; the tightest line is their hull.
        const float width = step.Number(0), thick = step.Number(1);
        std::vector<Vector2> around;
        for (const auto& wheel : step.Points()) {
            const Vector3 circle = Point3(wheel);
            for (int i = 0; i < 16; ++i) {
                const float turn = i * 2 * kPi / 16;
                around.push_back(Vector2{circle.x, circle.y} +
                                 Vector2{std::cos(turn), std::sin(turn)} * circle.z);
            }
        }
        std::vector<Vector2> path = HullOf(std::move(around));
        // Slacken also adds points along straight runs, so lengths and outer points have to be
        // computed after it.
        if (const float sag = step.Option("sag", 0); sag > 0) path = Slacken(path, sag);
        const std::size_t count = path.size();
        if (count < 3) throw Error("a belt needs a wheel");
        std::vector<Vector2> outer(count);
        // Distance along the belt up to each point. The extra last entry is the full loop,
        // including the edge that closes it.
        std::vector<float> length(count + 1);
        for (std::size_t i = 0; i < count; ++i) {
            const Vector2 a = path[(i + count - 1) % count], b = path[i], c = path[(i + 1) % count];
            const Vector2 along = Normalized(Normalized(b - a) + Normalized(c - b));
            // The path runs counter-clockwise, so its right-hand side is the outside.
            outer[i] = b + Vector2{along.y, -along.x} * thick;
            length[i + 1] = length[i] + Distance(b, c);
        }
        const float h = width / 2;
        const auto at = [](float x, Vector2 p) { return Vector3{x, p.y, p.x}; };
        // The swap of axes in `at` mirrors the faces, hence the reversal. The texture coordinates
        // are listed for the reversed corners: the first two vertices passed in get u0 and the
        // last two u1.
        const auto add = [&](std::vector<Vector3> vertices, float u0, float u1, float v0, float v1) {
            std::reverse(vertices.begin(), vertices.end());
            parts.Add(std::move(vertices), style);
            parts.faces.back().uv = {{u1, v0}, {u1, v1}, {u0, v1}, {u0, v0}};
        };
        const float links = step.Option("links", 0);
        for (std::size_t i = 0; i < count; ++i) {
            const std::size_t next = (i + 1) % count;
            // Texture coordinates count links along the belt, so that a moving texture drives it.
            const float scale = (links > 0 ? links : std::round(length[count] / 0.2f)) / length[count];
            // v reaches the number of links after one full loop. A 10 m belt with 40 links has
            // scale 4; without "links" it counts round(10 / 0.2) = 50.
            const float v0 = length[i] * scale, v1 = length[i + 1] * scale;
            const Vector2 a = path[i], b = path[next], oa = outer[i], ob = outer[next];
            // The outer and inner surfaces come first, then the two rims, which use only the
            // outermost tenth of the texture on their side.
            add({at(-h, oa), at(-h, ob), at(h, ob), at(h, oa)}, 0, 1, v0, v1);
            add({at(h, a), at(h, b), at(-h, b), at(-h, a)}, 1, 0, v0, v1);
            add({at(h, oa), at(h, ob), at(h, b), at(h, a)}, 1, 0.9f, v0, v1);
            add({at(-h, a), at(-h, b), at(-h, ob), at(-h, oa)}, 0.1f, 0, v0, v1);
        }
        if (links <= 0) return;
        // A raised pad for each link
        const float pitch = length[count] / links;
        ModelStyle pad = style;
        pad.color = Lerp(pad.color, {1, 1, 1, pad.color.a}, pad.edge * 0.6f);
        for (int link = 0; link < static_cast<int>(links); ++link) {
            // The middle of the link; the first pad sits half a pitch from the start.
            const float where = (link + 0.5f) * pitch;
            // Finds the segment that holds this distance: with lengths 0, 1, 3 and a distance of
            // 1.5, upper_bound points at the 3 and the segment is 1. The minimum catches a
            // distance that rounding puts at the very end.
            const std::size_t i = std::min<std::size_t>(
                count - 1, std::upper_bound(length.begin(), length.end(), where) - length.begin() - 1);
            const Vector2 along = Normalized(path[(i + 1) % count] - path[i]), out = {along.y, -along.x};
            const Vector2 middle = path[i] + along * (where - length[i]) + out * thick;
            // The pad is centred on the outer surface, so half of its height is sunk into the
            // belt. It is a little wider than the belt, so that their sides don't coincide.
            Polyhedron polyhedron = Polyhedron::Box({width * 1.02f, thick * 0.7f, pitch * 0.62f});
            const std::size_t first = parts.faces.size();
            parts.Add(polyhedron, pad);
            // Turns the box's z along the belt and its y outwards. Only the faces from `first` on
            // are moved, so that index must be taken before the pad is added.
            parts.Move(first,
                       Matrix4::Compose(at(0, middle), Quaternion::LookRotation(at(0, along), at(0, out)),
                                        Vector3::One()));
        }
    }

    /// Lets the upper run of a belt hang down, and splits its straight runs so that a shader can bend them.
    static std::vector<Vector2> Slacken(const std::vector<Vector2>& path, float sag) {
        constexpr float kMaxPiece = 0.25f;
        std::vector<Vector2> slack;
        for (std::size_t i = 0; i < path.size(); ++i) {
            const Vector2 a = path[i], b = path[(i + 1) % path.size()];
            // A run of 1.1 m becomes 5 pieces of 0.22 m.
            const float length = Distance(a, b), pieces = std::max(1.0f, std::ceil(length / kMaxPiece));
            // On a counter-clockwise path the top runs towards smaller x. Short chords over a
            // wheel pass this test too, but as a single piece they have only t = 0 and don't drop.
            const bool isUpperRun = a.x - b.x > 0.8f * length;
            // Stops before the end point b, which the next edge adds as its own start.
            for (float piece = 0; piece < pieces; ++piece) {
                const float t = piece / pieces;
                // A parabola that is 0 at the ends of the run and reaches `sag` in the middle: sag
                // 0.1 drops 0.075 at t = 0.25.
                const float drop = isUpperRun ? sag * 4 * t * (1 - t) : 0;
                slack.push_back(Lerp(a, b, t) - Vector2{0, drop});
            }
        }
        return slack;
    }

    /// The 2D convex hull, counter-clockwise (Andrew's monotone chain).
    static std::vector<Vector2> HullOf(std::vector<Vector2> points) {
        std::sort(points.begin(), points.end(),
                  [](Vector2 a, Vector2 b) { return a.x != b.x ? a.x < b.x : a.y < b.y; });
        std::vector<Vector2> hull;
        // The first pass builds the lower chain from left to right; the second goes over the
        // reversed points and builds the upper one back.
        for (int half = 0; half < 2; ++half) {
            const std::size_t start = hull.size();
            for (const Vector2 p : points) {
                // `start` keeps the second pass from removing points of the first.
                while (hull.size() >= start + 2) {
                    const Vector2 a = hull[hull.size() - 2], b = hull.back();
                    // Keeps only clear left turns, so duplicates and points on a straight edge
                    // drop out.
                    if (Turn(a, b, p) > 1e-6f) break;
                    hull.pop_back();
                }
                hull.push_back(p);
            }
            // The last point of each chain is also the first of the other.
            hull.pop_back();
            std::reverse(points.begin(), points.end());
        }
        return hull;
    }

    ModelParts& parts;
    const ModelStyle& style;
};

}  // namespace

// The builder holds references only and lives for this one call, so `parts` and `style` need to
// last no longer.
bool AddShape(ModelParts& parts, const RecipeStep& step, const ModelStyle& style) {
    return ShapeBuilder(parts, style).Add(step);
}

}  // namespace engine
