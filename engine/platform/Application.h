// What the host starts: the game derives its application from this and exists before the launch.
#pragma once

#include <string>

namespace engine {

class Application {
public:
    enum class Platform { Android, Ios, Linux, Windows };

    static Application* instance();

    Application();
    virtual ~Application();
    virtual bool onLaunch() = 0;
    virtual void onBackground() = 0;
    virtual void onForeground() = 0;

    // The game knows phones only: everywhere it is told that it runs on one.
    virtual Platform targetPlatform() const { return Platform::Android; }
    // 0 English, 1 Chinese, 2 French, 3 Italian, 4 German, 5 Spanish, 6 Dutch, 7 Russian, 8 Korean, 9 Japanese,
    // 10 Hungarian, 11 Portuguese, 12 Arabic
    virtual int currentLanguage() const;
    virtual bool openUrl(const std::string& url);
    virtual void copyToClipboard(const std::string& text);
};

} // namespace engine
