#include <epoxy/gl.h>

#include "engine/drawing/window.h"
#include "tests/engine/recorder.h"

TEST(Window, DrawsInMemoryWithoutADisplay) {
    for (auto graphics : {Window::Graphics::OpenGl33, Window::Graphics::OpenGlEs30}) {
        Window window({.size = {40, 30}, .place = Window::Place::Memory, .graphics = graphics});
        glBindFramebuffer(GL_FRAMEBUFFER, window.framebuffer());
        glEnable(GL_SCISSOR_TEST);
        glScissor(0, 0, 40, 10);
        glClearColor(1, 0.2f, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        window.present();
        Pixels picture = window.picture();
        EXPECT_EQ(picture.size, glm::ivec2(40, 30));
        EXPECT_EQ(picture.bytes[(size_t(29) * 40 + 39) * 4], 255) << "the lower part is red";
        EXPECT_EQ(picture.bytes[0], 0) << "the upper part is not";
    }
}
