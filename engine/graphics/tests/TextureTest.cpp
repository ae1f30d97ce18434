/*
 * Follows textures from their pixels to the screen and back: partial updates, layers, copies, GPU
 * memory, loading from bundles, the interface shapes and saved screenshots. Tests on the
 * GraphicsTest fixture draw with the textures or read them back from the GPU. The loading test
 * makes its own World and Content, and the last test only passes bytes through a writer and a
 * reader. Direct OpenGL calls go through RunAndWait, so that they run on the render thread and the
 * local variables they write are filled before the test goes on.
 */
#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/base/tests/LogRecorder.h"
#include "engine/content/BundleFile.h"
#include "engine/content/tests/SmallContent.h"
#include "engine/graphics/Gl.h"
#include "engine/graphics/Shapes.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/TextureData.h"
#include "engine/graphics/WindowBuffer.h"
#include "engine/graphics/tests/GraphicsTest.h"
#include "engine/system/Files.h"

namespace engine {
namespace {

const Color32 kRed = {255, 0, 0, 255}, kBlue = {0, 0, 255, 255};

TEST_F(GraphicsTest, TexturesSupportRegionUpdatesLayersAndCopies) {
    auto texture = std::make_shared<Texture>(Image(4, 4, kRed));
    EXPECT_EQ(texture->Pixels().At(0, 0), kRed);
    MeshRenderer& quad = Show(Mesh::Quad(), {1, 1, 1});
    quad.SharedMaterial()->SetMainTexture(texture);
    EXPECT_THAT(RenderAndSample(0.5f, 0.55f), IsRed());
    // Eight pixels cover a region 4 wide and 2 high. It starts at row 2, and as rows count from
    // the bottom, the upper half turns blue.
    const std::vector<Color32> half(8, kBlue);
    texture->SetPixels(0, 2, 4, 2, std::as_bytes(std::span(half)));
    EXPECT_THAT(RenderAndSample(0.5f, 0.6f), IsBlue());
    EXPECT_THAT(At(0.5f, 0.4f), IsRed());
    // From column 2 a width of 4 would reach column 6 of a texture only 4 wide, so the whole
    // update is refused.
    EXPECT_THROW(texture->SetPixels(2, 2, 4, 2, std::as_bytes(std::span(half))), Error);

    Texture array({.shape = TextureShape::Array, .width = 4, .height = 4, .layers = 3});
    array.CopyLevel(*texture, 0, 0, 2);
    // Row 3 belongs to the part updated above. Blue here means that the copy took the current
    // pixels and not the image the texture was made from.
    EXPECT_EQ(array.Pixels(2).At(0, 3), kBlue);
    EXPECT_EQ(array.Pixels(2).At(0, 0), kRed);
    // Three layers are numbered 0 to 2, so layer 3 is out of range.
    EXPECT_THROW(array.CopyLevel(*texture, 0, 0, 3), Error);

    // The material still refers to the texture after its release, and drawing with it has to go on
    // without an error.
    texture->Release();
    EXPECT_THAT(RenderAndSample(0.5f, 0.5f), IsDark());
    EXPECT_EQ(Sprite().Texture(), Texture::Missing());
}

// Some drivers give a window such a buffer unasked: grey 128 would arrive as 188.
TEST_F(GraphicsTest, AWindowWithAnSrgbBufferShowsTheSameColors) {
    // The three channels test different parts of the sRGB curve. Encoded once too often, 4 would
    // become about 34 and 250 about 253, so the dark channel would give a wrong conversion away
    // most clearly.
    constexpr Color32 kColor = {128, 4, 250, 255};
    for (const GLenum format : {GL_RGBA8, GL_SRGB8_ALPHA8}) {
        GLuint framebuffer = 0, storage = 0;
        // This framebuffer object plays the part of the window, which allows the test to choose
        // the format of its buffer.
        RunAndWait([&] {
            glGenFramebuffers(1, &framebuffer);
            glGenRenderbuffers(1, &storage);
            glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
            glBindRenderbuffer(GL_RENDERBUFFER, storage);
            glRenderbufferStorage(GL_RENDERBUFFER, format, 4, 4);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, storage);
        });
        RenderTarget picture(4, 4);
        picture.SetImage(Image(4, 4, kColor));
        WindowBuffer(framebuffer).Take(picture);
        Color32 shown;
        // Reads back what was stored and frees both objects in the same call, before the next
        // format creates its own.
        RunAndWait([&] {
            glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
            glReadPixels(2, 2, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &shown);
            glDeleteFramebuffers(1, &framebuffer);
            glDeleteRenderbuffers(1, &storage);
        });
        EXPECT_EQ(shown, kColor) << "format " << format;
    }
}

TEST_F(GraphicsTest, CompressedTexturesLeaveTheGpuOnceASceneDoesNotDrawThem) {
    const auto atlas = std::make_shared<Texture>(TextureOptions{.width = 4, .height = 4});
    const Image red(4, 4, kRed);
    // The compressed copy stays in main memory, so the texture can be restored after its GPU
    // memory has been given up.
    atlas->Gpu().compressed = Compress(std::as_bytes(std::span(red.pixels)));
    // Asking for the name puts the texture on the GPU, so that the number of bytes noted next
    // includes it.
    atlas->Gpu().Name(*atlas);
    const std::size_t resident = graphics.LastFrame().textureBytes;

    // The first change of scene keeps the texture, as the scene that ends here is the one that
    // used it. Only after a whole scene without it do its 4 * 4 * 4 = 64 bytes go.
    world.ChangeScene("next", [](Scene&) {});
    EXPECT_EQ(graphics.LastFrame().textureBytes, resident);
    world.ChangeScene("last", [](Scene&) {});
    EXPECT_EQ(graphics.LastFrame().textureBytes, resident - 4 * 4 * sizeof(Color32));
    Texture copy({.width = 4, .height = 4});
    // Copying needs the texture again, and it comes back with its old pixels.
    copy.CopyLevel(*atlas, 0, 0, 0);
    EXPECT_EQ(copy.Pixels().At(1, 1), kRed);
}

TEST_F(GraphicsTest, AllTexturesOfAMaterialAreBoundInTheFirstFrame) {
    const auto material = std::make_shared<Material>(Shader::FromText("halves", R"(
lighting off
texture _Left
texture _Right
color _Tint 1 1 1 1
--- surface
    s.color = (s.localPosition.x < 0.0 ? texture(_Left, s.uv) : texture(_Right, s.uv)).rgb * _Tint.rgb;
)"));
    material->SetTexture(PropertyName("_Left"), std::make_shared<Texture>(Image(2, 2, kRed)));
    material->SetTexture(PropertyName("_Right"), std::make_shared<Texture>(Image(2, 2, kBlue)));
    material->SetTexture(PropertyName("_Tint"), Texture::White());  // no colour: the shader's own counts
    Show(Mesh::Quad(), {}).SetSharedMaterial(material);
    // No frame is drawn before this one, so a texture that was bound a frame late would be seen
    // here.
    EXPECT_THAT(RenderAndSample(0.45f, 0.5f), IsRed());
    EXPECT_THAT(At(0.55f, 0.5f), IsBlue());
}

TEST(TextureLoading, AMissingOrDamagedTextureGivesOneLogLineAndAPlaceholder) {
    const std::vector<std::byte> png = EncodePng(Image(4, 4, {1, 2, 3, 255}));
    const std::string file(AsText(png));
    // Both materials name the same two textures: "rust" from their own bundle, damaged below, and
    // "dirt" from a bundle that is never opened.
    const std::string usesBoth =
        R"({"values": {"_BaseMap": {"texture": "rust"}, "_Dirt": {"texture": "/closed/dirt"}}})";
    const SmallContent files{{"closed.bundle/dirt.png", file},
                             {"props.bundle/crate.material.json", usesBoth},
                             {"props.bundle/drum.material.json", usesBoth},
                             {"props.bundle/rust.png", file}};
    const std::string path = files.Folder("packed/Android/props");
    std::string bytes = ReadFile(path);
    bytes.back() ^= 1;  // assets are sorted by name, so this is the texture
    WriteFile(path, bytes);

    World world;
    Content content;
    // The recorder has to exist before loading starts, or it would miss the lines.
    const LogRecorder log;
    const auto materials = WaitFor(WaitFor(content.OpenFile(path))->LoadAll<Material>());

    // Four references fail, but each of the two textures is reported once.
    EXPECT_EQ(log.Lines().size(), 2u);
    // An ASSERT, because the loop reads element 1 and must not run on a shorter list.
    ASSERT_EQ(materials.size(), 2u);
    for (const char* name : {"_BaseMap", "_Dirt"})
        EXPECT_EQ(materials[1]->Values().GetTexture(PropertyName(name)), Texture::Missing()) << name;
}

TEST_F(GraphicsTest, ShapesDrawTheInterface) {
    // Stands for a window of the interface. It draws its shapes at twice their size, so one unit
    // of a shape covers two pixels and the sampling function below doubles its coordinates.
    struct Canvas {
        Shapes shapes;
        float opacity = 1;
        std::shared_ptr<Texture> replaced;  // freed while the frame is drawn, like a closed window's image
        void Draw() {
            replaced.reset();
            shapes.Draw(Matrix4::Compose({0, 0, 0}, {}, {2, 2, 1}), opacity);
        }
    } canvas;
    const auto square = [](float x, float y, float size, Color32 color) {
        return std::array<ShapeVertex, 4>{ShapeVertex{{x, y}, {0, 0}, color},
                                          {{x, y + size}, {0, 1}, color},
                                          {{x + size, y + size}, {1, 1}, color},
                                          {{x + size, y}, {1, 0}, color}};
    };
    std::vector<ShapeVertex> corners;
    // The squares are white at the left, red at the right, a small blue one inside the red one,
    // and a large blue one over all of the red one.
    for (const auto& four : {square(0, 0, 40, {255, 255, 255, 255}), square(40, 0, 40, kRed),
                             square(50, 10, 10, kBlue), square(40, 0, 40, kBlue)})
        corners.insert(corners.end(), four.begin(), four.end());
    std::vector<std::uint32_t> order;
    for (std::uint32_t i = 0; i < 4; ++i) {
        // Two triangles share the diagonal from corner 0 to corner 2. For the second square the
        // indices are 4, 5, 6 and 4, 6, 7.
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3})
            order.push_back(i * 4 + corner);
    }
    std::vector<ShapePart> parts(4);
    for (std::uint32_t i = 0; i < 4; ++i)
        parts[i].firstIndex = i * 6, parts[i].indexCount = 6;
    // The vertices of this square are white, so the texture's green arrives unchanged.
    parts[0].texture = std::make_shared<Texture>(Image(2, 2, {0, 255, 0, 255}));
    // Only the upper 20 of the 40 units remain, which is why the point at (45, 30) is dark while
    // (45, 5) is red.
    parts[1].clip = Rect{40, 0, 40, 20};
    // This part raises the mask by one where it draws, and the next part shows only where the mask
    // is 1. Without that the large blue square would hide the red one at (45, 5).
    parts[2].maskStep = 1;  // blue shows only in this square
    parts[3].mask = 1;
    canvas.shapes.Set(corners, order, parts);
    Graphics::DrawingOverlay.Add(&canvas, &Canvas::Draw);

    world.Step(0.02);
    const auto at = [&](int x, int y) { return graphics.Screenshot().At(x * 2, y * 2); };
    EXPECT_THAT(at(10, 10), IsGreen());
    EXPECT_THAT(at(45, 5), IsRed());
    EXPECT_THAT(at(45, 30), IsDark()) << "cut off";
    EXPECT_THAT(at(55, 15), IsBlue()) << "inside of the mask";

    parts[1].material = std::make_shared<Material>(Shader::FromText("broken", "--- shape\nnonsense"));
    canvas.shapes.Set(corners, order, parts);
    world.Step(0.02);
    EXPECT_THAT(at(45, 5), IsRed()) << "a refused shader leaves the usual look";

    // Replaces vertices 4 to 7, the red square, and leaves indices and parts as they are.
    canvas.shapes.SetVertices(4, square(40, 0, 40, {0, 255, 0, 255}));
    canvas.opacity = 0.5f;
    world.Step(0.02);
    // Half opacity over a dark background leaves half of the green: 255 * 0.5 is about 128.
    EXPECT_NEAR(at(45, 5).g, 128, 3);

    canvas.opacity = 1;
    // The part gives its texture up to the canvas, which lets go of it in Draw, when the shapes
    // have already been set without it.
    canvas.replaced = std::exchange(parts[0].texture, nullptr);
    canvas.shapes.Set(corners, order, parts);
    world.Step(0.02);
    // Set was given the original corners once more, so the green from SetVertices is gone and the
    // square is red at full strength.
    EXPECT_THAT(at(45, 5), IsRed());
    // The event was given the address of the local canvas, so it must be removed before the canvas
    // goes.
    Graphics::DrawingOverlay.Remove(&canvas, &Canvas::Draw);
}

TEST_F(GraphicsTest, AScreenshotIsSaved) {
    Show(Mesh::Cube(), {1, 0, 0});
    const std::string path = testing::TempDir() + "picture.png";
    graphics.SaveScreenshot(path);
    const std::string bytes = ReadFile(path);
    const Image image = DecodeImage(std::as_bytes(std::span(bytes)));
    EXPECT_EQ(image.width, 160);
    EXPECT_THAT(image.At(80, 45), IsRed());
    // A file cannot serve as a folder, so nothing can be written there, and the failure has to
    // reach the caller as an Error.
    EXPECT_THROW(graphics.SaveScreenshot(path + "/below a file.png"), Error);
    DeleteFile(path);
}

// The driver would read beyond their pixels.
TEST(TextureContent, FormatsThatAreOnlyDrawnAreRefused) {
    TextureData data;
    data.image = Image(2, 2);
    // Writing accepts both formats, so the bytes are well formed and the refusal comes from Read
    // alone.
    for (const PixelFormat format : {PixelFormat::Hdr, PixelFormat::Depth}) {
        data.format = format;
        ByteWriter bytes;
        data.Write(bytes);
        ByteReader reader(bytes.bytes);
        EXPECT_THROW(TextureData::Read(reader), Error);
    }
}

}  // namespace
}  // namespace engine
