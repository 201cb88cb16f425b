/* What the shared library exports: the host program, the tests and the Java side start and step the game
 * through these. */
#pragma once

#ifdef __cplusplus
extern "C" {
#endif

struct game_options {
    const char* content;  /* folder of the packaged files */
    const char* writable; /* folder that the game may write to */
    int offscreen;        /* 1 = no window is opened */
    int silent;           /* 1 = no sound device is used */
    int console_port;     /* where developers may type commands, on this machine only; 0 = nowhere */
};

#define GAME_EXPORT __attribute__((visibility("default")))

/* 1 when the game has started. After its end it may be launched again. */
GAME_EXPORT int game_launch(const struct game_options* options);
/* One frame; 0 when the game has ended. */
GAME_EXPORT int game_frame(double seconds);
/* From any thread; the next frame follows. While the game is paused, frames pass without moving, drawing or reading
 * anything; the connection stays open. */
GAME_EXPORT void game_pause(void);
GAME_EXPORT void game_resume(void);
GAME_EXPORT void game_end(void);
/* Saves the frame that was drawn last; 1 when the file stands. */
GAME_EXPORT int game_save_picture(const char* path);

#ifdef __cplusplus
}
#endif
