#pragma once
#include <string>
#include <vector>

/// Times of many frames, in milliseconds.
class Profile {
public:
    struct Frame {
        double simulation = 0, interface = 0, drawing = 0;
        int drawCalls = 0;
        double All() const { return simulation + interface + drawing; }
    };
    void Add(const Frame& frame) { _frames.push_back(frame); }
    void Add(const Profile& more) { _frames.insert(_frames.end(), more._frames.begin(), more._frames.end()); }
    void Clear() { _frames.clear(); }
    size_t Count() const { return _frames.size(); }
    Frame Worst() const;
    /// Mean, 99th percentile and maximum of each, memory, and the time from the start to the first picture.
    std::string Report(double firstPictureMs) const;
    static double MemoryMb();
    /// By this thread, in milliseconds: what others do on the same machine does not count.
    static double WorkedMs();

private:
    std::vector<Frame> _frames;
};
