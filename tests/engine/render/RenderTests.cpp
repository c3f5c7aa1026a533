/*
 * Tests drawing by setting up a small scene, rendering it and comparing the colours of single
 * pixels. PictureTest supplies the screen, a camera and white squares, so a place in world units
 * leads straight to a pixel and a square's colour is its tint. At reads the picture that the last
 * Draw took, so each change to the scene needs another Draw before it can be seen. Other tests
 * check textures as files and in memory, conversion of foreign pictures, templates, shader values
 * and a draw list run without a camera.
 */
#include "engine/async/Jobs.h"
#include "engine/core/Memory.h"
#include "engine/render/ForeignPicture.h"
#include "engine/render/Mesh.h"
#include "engine/scene/Templates.h"
#include "tests/engine/render/Picture.h"

#include <turbojpeg.h>

#include <cmath>

namespace Engine {
namespace {

class RenderTest : public PictureTest {};

TEST_F(RenderTest, WhatHasTheHigherOrderCoversTheRest) {
    auto& front = Square({5, 5}, 4, Red, 2);
    auto& back = Square({5, 5}, 8, Blue, 1);
    Draw();
    EXPECT_EQ(At(5, 5), 0xff0000);
    EXPECT_EQ(At(2, 2), 0x0000ff);
    EXPECT_EQ(At(0.5f, 0.5f), 0x000000);

    back.Order = 3;
    Draw();
    EXPECT_EQ(At(5, 5), 0x0000ff);

    // Of equal orders the nearer one covers, and at equal distance the younger one.
    front.Order = 3;
    // The camera stands at z = -10, so -1 is nearer to it than 0.
    front.Owner().SetPosition({5, 5, -1});
    Draw();
    EXPECT_EQ(At(5, 5), 0xff0000);
    front.Owner().SetPosition({5, 5, 0});
    Draw();
    EXPECT_EQ(At(5, 5), 0x0000ff);

    back.Visible = false;
    Draw();
    EXPECT_EQ(At(5, 5), 0xff0000);
    EXPECT_EQ(At(2, 2), 0x000000);
}

TEST_F(RenderTest, OneOrderForMeshesAndSprites) {
    auto& sprite = Square({5, 5}, 4, Red, 1);
    SceneObject* object = SceneObject::Create("mesh");
    object->SetPosition({5, 5, 0});
    object->SetLocalScale(6);
    auto& mesh = object->Add<MeshRenderer>();
    mesh.Mesh = Mesh::Quad();
    mesh.Color = Green;
    Draw();
    EXPECT_EQ(At(5, 5), 0xff0000);
    EXPECT_EQ(At(2.5f, 2.5f), 0x00ff00);
    mesh.Order = 2;
    Draw();
    EXPECT_EQ(At(5, 5), 0x00ff00);
    // The extent is half the size: a quad of side 1 at scale 6 reaches 3 to each side.
    EXPECT_EQ(mesh.WorldBounds().Extent(), glm::vec3(3, 3, 0));

    // Its corners may change at any time.
    for (glm::vec3& corner : mesh.Mesh->Positions) {
        // Half a unit in the mesh is 3 in the world at scale 6, so it now covers x from 5 to 11
        // instead of 2 to 8.
        corner.x += 0.5f;
    }
    // The positions are written directly, so the mesh has to be told that they are different.
    mesh.Mesh->Changed();
    sprite.Visible = false;
    Draw();
    EXPECT_EQ(At(4, 5), 0x000000);
    EXPECT_EQ(At(7, 5), 0x00ff00);
}

TEST_F(RenderTest, WhatCannotBeDrawnDoesNotHideTheRest) {
    struct Broken : SpriteRenderer {
        // The exception must cost only this renderer its picture, not the frame.
        void Draw(DrawList&) override { throw std::runtime_error("broken"); }
    };
    Square<Broken>({5, 5}, 2);
    Square({5, 5}, 2, Red, 1);
    // Runs within the same frame, early enough for the new background to be used in it.
    mCamera->BeforeCull.Add([](Camera& pCamera) { pCamera.Background = Blue; });
    Draw();
    EXPECT_EQ(At(5, 5), 0xff0000);
    EXPECT_EQ(At(1, 1), 0x0000ff);
}

TEST_F(RenderTest, TransparencyAndTint) {
    Square({5, 5}, 8, Blue);
    Square({5, 5}, 4, {1, 1, 1, 0.5f}, 1);
    auto& tinted = Square({2, 2}, 1, {1, 0.5f, 1, 1}, 2);
    tinted.Block.Set("_Color", glm::vec4(0.5f, 1, 0, 1));
    Draw();
    // Half white over blue: red and green come to half, blue stays full.
    EXPECT_EQ(At(5, 5), 0x8080ff);
    // The renderer's colour and the block's are multiplied: (1, 0.5, 1) by (0.5, 1, 0) gives (0.5,
    // 0.5, 0).
    EXPECT_EQ(At(2, 2), 0x808000);
    // The three squares share one sprite and go out in a single draw call, although one has a
    // value of its own in its block.
    EXPECT_EQ(Display::LastFrame().DrawCalls, 1);
}

TEST_F(RenderTest, MasksShowAndHide) {
    Square({5, 5}, 8, Blue);
    Square({5, 5}, 6, Red, 1).Masking = MaskInteraction::Inside;
    Square({5, 8}, 2, Green, 2).Masking = MaskInteraction::Outside;
    // The mask covers y from 3 to 8. Red spans 2 to 8 and shows only within it, so blue is left at
    // 2.5. Green spans 7 to 9 and shows only above 8, so red is left at 7.5.
    Square<SpriteMask>({5, 5.5f}, 5);
    Draw();
    EXPECT_EQ(At(5, 5), 0xff0000);
    EXPECT_EQ(At(5, 2.5f), 0x0000ff);
    EXPECT_EQ(At(5, 8.5f), 0x00ff00);
    EXPECT_EQ(At(5, 7.5f), 0xff0000);
}

TEST_F(RenderTest, OpeningsMayHaveSoftEdges) {
    Square({5, 5}, 8, Blue);
    // Given as a corner and a size: it reaches from x = 3 to 13 and from y = 3 to 7.
    Opening opening(Rectangle{{3, 3}, {10, 4}});
    Square({5, 5}, 8, Red, 1).Window = &opening;
    Draw();
    EXPECT_EQ(At(3.1f, 5), 0xff0000);
    EXPECT_EQ(At(2.9f, 5), 0x0000ff);
    opening.Fade = 2;
    Draw();
    EXPECT_EQ(At(6, 5), 0xff0000);
    // The fade is 2 wide and starts at the edge at 3, so at 4 it is half done and red and blue mix
    // evenly.
    const int half = At(4, 5);
    EXPECT_NEAR(half >> 16, 0x80, 0x10);
    EXPECT_NEAR(half & 0xff, 0x80, 0x10);
    EXPECT_EQ(At(2.9f, 5), 0x0000ff);
}

TEST_F(RenderTest, CamerasSeeLayersAndTakeTurns) {
    Square({5, 5}, 4, Red).Owner().Layer = 7;
    Square({5, 5}, 6, Blue, 9);
    auto& second = SceneObject::Create("second")->Add<Camera>();
    second.Owner().SetPosition({5, 5, -10});
    second.Depth = 1;
    // Clears no colour, so what the first camera drew stays around the red square. That square
    // covers the blue one despite its lower order, because the second camera draws later.
    second.Clear = ClearMode::Depth;
    second.CullingMask.Bits = 1 << 7;
    Draw();
    EXPECT_EQ(At(5, 5), 0xff0000);
    EXPECT_EQ(At(2.5f, 5), 0x0000ff);

    // Now the second draws into a texture, and the first shows that, all changed by an effect.
    second.Target = Texture::Create(50, 50);
    // It must draw before the main camera now, so that its texture is ready when that one shows
    // it.
    second.Depth = -1;
    second.Clear = ClearMode::Color;
    second.Background = Green;
    auto& picture = Square({1, 1}, 1, glm::vec4(1), 10);
    picture.Sprite = Sprite::Create(second.Target);
    // 50 pixels at 25 to the unit make a picture 2 wide, from 0 to 2 in both directions.
    picture.Sprite->PixelsPerUnit = 25;
    // Only layer 0 is left, so the main camera no longer sees the red square itself.
    mCamera->CullingMask.Bits = 1;
    // The result takes its red from blue, its green from red and its blue from green. So the
    // picture's green background turns blue, its red centre green, and the blue square red.
    Material swapped(Shader::Read("void main() { result = texture(_MainTex, uv).brga; }", ""));
    mCamera->ImageEffect = [&](const Texture& pFrom, Texture& pTo) { DrawList::Copy(pFrom, pTo, &swapped); };
    Draw();
    EXPECT_EQ(At(0.2f, 0.2f), 0x0000ff);
    EXPECT_EQ(At(1, 1), 0x00ff00);
    EXPECT_EQ(At(5, 5), 0xff0000);

    // Nothing of that is left for the effect when the camera sees nothing any more.
    mCamera->Clear = ClearMode::Depth;
    mCamera->CullingMask.Bits = 0;
    Draw();
    EXPECT_EQ(At(5, 5), 0);
}

TEST_F(RenderTest, PointsGoFromScreenToWorldAndBack) {
    mCamera->Owner().SetAngles({0, 0, 90});
    for (bool orthographic : {true, false}) {
        mCamera->Orthographic = orthographic;
        for (glm::vec3 screen : {glm::vec3(50, 50, 3), glm::vec3(10, 80, 10), glm::vec3(99, 0, 0.5f)}) {
            glm::vec3 world = mCamera->ScreenToWorld(screen);
            EXPECT_LT(glm::distance(mCamera->WorldToScreen(world), screen), 1e-3f);
            // The z of a screen point is its distance in front of the camera, which stands at -10.
            EXPECT_NEAR(world.z, screen.z - 10, 1e-4f);
        }
    }
    // Turned by a quarter, the screen's right is the world's top.
    mCamera->Orthographic = true;
    EXPECT_LT(glm::distance(mCamera->ViewportToWorld({1, 0.5f, 10}), glm::vec3(5, 10, 0)), 1e-4f);
}

TEST_F(RenderTest, SlicedSpritesKeepTheirBorders) {
    auto texture = Texture::Create(3, 3);
    texture->Write(std::vector<uint8_t>(36, 255));
    texture->Write(1, 1, 1, 1, std::vector<uint8_t>{0, 0, 255, 255});
    // Without blending between texels the border's edge is sharp, so that exact colours can be
    // expected beside it.
    texture->SetSampling(Texture::Filter::Nearest, Texture::Wrap::Clamp);
    auto& frame = Square({5, 5}, 1, Blue + Red);
    frame.Sprite = Sprite::Create(texture);
    frame.Sprite->PixelsPerUnit = 1;
    frame.Sprite->Border = glm::vec4(1);
    frame.Sliced = true;
    // At one pixel to the unit the border is 1 wide, and the frame covers x from 0 to 10 and y
    // from 2 to 8. The middle, blue even under the tint, fills 1 to 9 and 3 to 7.
    frame.Size = {10, 6};
    Draw();
    EXPECT_EQ(At(0.5f, 5), 0xff00ff);
    EXPECT_EQ(At(1.5f, 5), 0x0000ff);
    EXPECT_EQ(At(8.5f, 6.5f), 0x0000ff);
    EXPECT_EQ(At(5, 7.5f), 0xff00ff);
    EXPECT_EQ(At(5, 8.5f), 0x000000);
}

TEST_F(RenderTest, PicturesAsFiles) {
    auto texture = Texture::Create(2, 2);
    std::vector<uint8_t> pixels = {255, 0, 0, 255, 0, 255, 0, 255, 0, 0, 128, 128, 0, 0, 0, 0};
    texture->Write(pixels);
    auto read = Texture::Read(texture->ToPng(), "");
    EXPECT_EQ(read->ReadPixels(), pixels);
    for (const bool isWanted : {false, true}) {  // after it was packed, since nobody has drawn it
        const auto resting = Texture::Read(texture->ToPng(), "");
        // Long enough without being drawn for the next update to pack the texture. Its pixels must
        // come back both when it is unpacked beforehand and when it is read while packed.
        Clock::Tick(11);
        Frame::Run(Phase::Update);
        if (isWanted) {
            Texture::UnpackAll();
        }
        EXPECT_EQ(resting->ReadPixels(), pixels);
    }
    DrawList::Copy(*read, Display::Screen());  // brings it to the device
    EXPECT_EQ(read->ReadPixels(), pixels);
    EXPECT_EQ(Display::Screen().ReadPixels()[0], 255);
    EXPECT_THROW(Texture::Read("no picture", ""), std::runtime_error);
    // Two pixels from x = 1 would reach beyond the width of 2.
    EXPECT_THROW(texture->Write(1, 1, 2, 1, pixels), std::out_of_range);
}

TEST_F(RenderTest, PicturesThatNobodyDrawsTakeLittleRoom) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer keeps what is freed";
#endif
    ReturnBigBlocks();
    const auto resting = Texture::Read(Texture::Create(2048, 2048)->ToPng(), "");
    // Work still under way would blur the measurement, so jobs are finished before each of the two
    // readings.
    FinishJobs();
    const int64_t before = MemoryUse::Now().Resident;
    Clock::Tick(11);
    Frame::Run(Phase::Update);
    FinishJobs();
    // 2048 * 2048 pixels of 4 bytes are 16 MB, of which at least 12 have to be given back.
    EXPECT_LT(MemoryUse::Now().Resident, before - (12 << 20));  // of 16 MB
}

TEST_F(RenderTest, PicturesOfOthersBecomeOurs) {
    std::vector<unsigned char> pixels;  // red above blue
    // The first 512 pixels are the upper 16 rows, written from the top down.
    for (int i = 0; i < 32 * 32; ++i) {
        pixels.insert(pixels.end(), {static_cast<unsigned char>(i < 512 ? 255 : 0), 0,
                                     static_cast<unsigned char>(i < 512 ? 0 : 255)});
    }
    // Starting from null, the library allocates the buffer itself, so it has to be freed with
    // tjFree, after the bytes have been copied.
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    tjhandle writer = tjInitCompress();
    tjCompress2(writer, pixels.data(), 32, 0, 32, TJPF_RGB, &bytes, &size, TJSAMP_444, 95, 0);
    const std::string jpeg(reinterpret_cast<char*>(bytes), size);
    tjFree(bytes);
    tjDestroy(writer);

    const std::string png = ForeignPictureToPng(jpeg);
    const Image image = Image::FromPng(png);
    ASSERT_EQ(image.Pixels.size(), 32u * 32 * 4);
    // The first pixel is now at the bottom left and must be blue. The pixel that begins row 31,
    // the top one, must be red. JPEG loses a little, hence 240 and not 255.
    EXPECT_GT(image.Pixels[2], 240) << "rows begin below";
    EXPECT_GT(image.Pixels[31 * 32 * 4], 240);
    EXPECT_EQ(ForeignPictureToPng(png), png);
    // Neither an empty input nor half a file may throw or give half a picture; the answer is an
    // empty string.
    for (const std::string& broken :
         {std::string("no picture"), std::string(), jpeg.substr(0, jpeg.size() / 2), png.substr(0, png.size() / 2)}) {
        EXPECT_EQ(ForeignPictureToPng(broken), "");
    }
}

TEST_F(RenderTest, TemplatesShowPicturesOfTheAtlas) {
    SceneObject* original = Templates::Parse(R"({"name": "piece", "position": [5, 5], "scale": 5, "Sprite": {
        "picture": "pictures/cells/sprite_elicell_normal1.svg", "order": 3, "masking": "outside", "color": "#ffffff"}})",
                                             "piece");
    SceneObject* piece = Templates::Copy(*original);
    // The copy must not depend on the original, which is gone before anything is looked at.
    original->DestroyNow();
    auto* sprite = piece->Get<SpriteRenderer>();
    ASSERT_TRUE(sprite && sprite->Sprite);
    EXPECT_EQ(sprite->Sprite->Size(), glm::vec2(1.28f));
    EXPECT_EQ(sprite->Sprite->Name(), "sprite_elicell_normal1");
    EXPECT_EQ(sprite->Order, 3);
    Draw();
    EXPECT_GT(At(5, 4) >> 16, 0xc0);
    EXPECT_LT(At(5, 4) & 0xff, 0x80);
    // The sprite is 1.28 * 5 = 6.4 wide and reaches from 1.8 to 8.2, so this lies within its
    // square, in a corner that the picture leaves empty.
    EXPECT_EQ(At(2, 2), 0x000000);
}

TEST_F(RenderTest, ValuesComeFromRendererMaterialShaderOrEverywhere) {
    auto shader = Shader::Read(R"(
#pragma default _Amount 0.5
uniform float _Amount;
uniform vec4 _Far;
void main() {
#ifdef INVERTED
    result = vec4(1.0 - _Amount, _Far.gb, 1);
#else
    result = vec4(_Amount, _Far.gb, 1);
#endif
})",
                               "test");
    auto& plain = Square({2, 5}, 2);
    auto& own = Square({5, 5}, 2);
    auto& block = Square({8, 5}, 2);
    plain.Material = block.Material = std::make_shared<Material>(shader);
    // A copy, because a value set on the shared material would change the other two squares as
    // well.
    own.Material = std::make_shared<Material>(*plain.Material);
    own.Material->Set("_Amount", 1.0f);
    own.Material->SetKeyword("INVERTED", true);
    block.Block.Set("_Amount", 1.0f);
    Properties::Global().Set("_Far", glm::vec4(0, 1, 0, 0));
    Draw();
    // Here the shader's default of 0.5 holds, and _Far, set on no square or material, comes from
    // the global values.
    EXPECT_EQ(At(2, 5), 0x80ff00);
    // The material's own 1 is inverted to 0.
    EXPECT_EQ(At(5, 5), 0x00ff00);
    // The block's 1 wins over the default, while the square that shares the material keeps 0.5.
    EXPECT_EQ(At(8, 5), 0xffff00);
}

TEST_F(RenderTest, WavesGoOnAfterWeeks) {
    Square({5, 5}, 2).Material = std::make_shared<Material>(
        Shader::Read("void main() { result = vec4(0.5 + 0.5 * sin(_Time.xy * vec2(0.7, 0.03)), 0, 1); }", "test"));
    // At ten million a 32-bit float can only hold whole numbers, so seconds passed on as they are
    // would lose the 0.4 and the wave would jump.
    Clock::Tick(1e7 + 0.4);
    // From here on scaled and unscaled time drift apart, which shows that x and y of _Time follow
    // different clocks.
    Clock::SetTimeScale(0.5f);
    Clock::Tick(1e7 + 0.4);
    Draw();
    const int color = At(5, 5);
    EXPECT_NEAR(color >> 16, 127.5 + 127.5 * std::sin(Clock::Time() * 0.7), 1);
    EXPECT_NEAR(color >> 8 & 255, 127.5 + 127.5 * std::sin(Clock::UnscaledTime() * 0.03), 1);
}

TEST_F(RenderTest, InstancesAndTextureArrays) {
    auto array = Texture::Create(1, 1, PixelFormat::Rgba8, 2);
    array->Write(std::vector<uint8_t>{255, 0, 0, 255}, 0);
    array->Write(std::vector<uint8_t>{0, 0, 255, 255}, 1);
    Material material(
        Shader::Read("uniform sampler2DArray _Layers;\n"
                     "void main() { result = texture(_Layers, vec3(uv, color.r * 2.0)); }",
                     "test"));
    material.Set("_Layers", array);
    auto quad = Mesh::Quad();
    std::vector<DrawList::Instance> instances(2);
    // Without a camera the target spans -1 to 1, so a quad of side 1 moved by half a unit fills
    // exactly its left or right half.
    instances[0].World[3] = {-0.5f, 0, 0, 1};
    instances[1].World[3] = {0.5f, 0, 0, 1};
    instances[0].Color.r = 0;
    // The shader doubles the red to find the layer: 0 gives layer 0 and 0.5 gives layer 1.
    instances[1].Color.r = 0.5f;
    DrawList list;
    list.AddMesh({.Material = &material}, *quad, instances);
    auto target = Texture::Create(4, 2);
    list.Run(*target, ClearMode::Color);
    std::vector<uint8_t> row = target->ReadPixels();
    // Keeps one row of 4 pixels with 4 bytes each: two from the red layer, then two from the blue
    // one.
    row.resize(16);
    EXPECT_EQ(row, (std::vector<uint8_t>{255, 0, 0, 255, 255, 0, 0, 255, 0, 0, 255, 255, 0, 0, 255, 255}));
}

}  // namespace
}  // namespace Engine
