/* What the shared library exports: the host program, the tests and the Java side start and step the game
 * through these.
 *
 * All but pause and resume are called from one thread, in an app not from that of its surface: connecting may hold a frame
 * for 5 s. An app loads the library by System.loadLibrary. engine/platform/JavaBridge.h has the Java methods that the game
 * calls, core/app/JavaNatives.cpp those that call the game. */
#pragma once

#ifdef __cplusplus
extern "C" {
#endif

struct game_options {
    const char* content;  /* folder of the packaged files; an app unpacks its assets into one first */
    const char* writable; /* folder that the game may write to */
    int offscreen;        /* 1 = no window is opened */
    int silent;           /* 1 = no sound device is used */
    int console_port;     /* where developers may type commands, on this machine only; 0 = nowhere */
};

#define GAME_EXPORT __attribute__((visibility("default")))

/* 1 when the game has started, 0 also while one runs. After its end it may be launched again. */
GAME_EXPORT int game_launch(const struct game_options* options);
/* One frame, so many seconds after the last one; 2 of them count at most. 0 when the game has ended. */
GAME_EXPORT int game_frame(double seconds);
GAME_EXPORT void game_end(void);
/* Saves the frame that was drawn last; 1 when the file stands. */
GAME_EXPORT int game_save_picture(const char* path);
/* From any thread, also before the launch. A pause is silent at once. The rest of it follows at once between two frames
 * on their thread, else with the next frame, as a resume does. While the game is paused, frames pass without moving,
 * drawing or reading anything; the connection stays open. */
GAME_EXPORT void game_pause(void);
GAME_EXPORT void game_resume(void);

#ifdef __cplusplus
}
#endif
