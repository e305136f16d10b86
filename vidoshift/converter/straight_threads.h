#pragma once
// The pipelines that render a composition straight through, from front to back.

#include "composition_reader.h"

#include "platform/base/threads.h"
#include "vidoshift/converter/output/dst_wraper.h"

#include <memory>

namespace vidoshift::UniversalConverter {

// What these pipelines share: they write one destination themselves.
class WritingThread : public CThread {
public:
    using CThread::CThread;
    void SetPriority(int32_t priority) override { CThread::SetPriority(ClampPriority(priority)); }
    bool HasFinishedPart() const override { return destination_.HasFinishedPart(); }

protected:
    // False and an error when the piece could not be written.
    bool Write(const Packet& packet);
    // Finishes the last file, or discards it when it is incomplete.
    void CloseDestination(bool whole);
    void Interrupt() override { destination_.Abort(); }

    CDstWraper destination_{[this](const std::string& path) { AddOpenedFile(path); }};
};

// Reads and writes on one thread.
class CSingleThread : public WritingThread {
public:
    using WritingThread::WritingThread;
    ~CSingleThread() override { Stop(); }

protected:
    void Run() override;
    void Render(bool compressed);

private:
    // Whether the output is whole.
    bool ReadAndWrite(CSourceWraper& source);
};

// The same for a composition whose frames can be passed on as they lie in their file.
class CCompressedThread final : public CSingleThread {
public:
    using CSingleThread::CSingleThread;
    ~CCompressedThread() override { Stop(); }
    int32_t Progress() const override;

private:
    void Run() override;
    bool CanPassOn();

    std::atomic<double> checked_ = 0; // as a share of the composition
};

// Reads ahead for CMultiThread.
class CReaderThread final : public CThread {
public:
    CReaderThread(uint64_t affinity_mask, Job job, int32_t audio_tracks);
    ~CReaderThread() override { Stop(); }

    // Waits until the composition is open; false when it cannot be.
    bool WaitUntilReady() { return opened_.Wait(); }
    double Duration() const { return duration_; }
    const std::vector<ComPtr<IVODUzuruFormat>>& SubPictureFormats() const { return sub_picture_formats_; }
    // Waits for the next piece; nothing at the end or after a failure.
    std::optional<Packet> Next() { return packets_.Pop(); }

private:
    void Run() override;
    void Interrupt() override { packets_.Close(); }
    void OnEnded() override;

    int32_t const audio_tracks_;
    base::BlockingQueue<Packet> packets_;
    double duration_ = 0;
    std::vector<ComPtr<IVODUzuruFormat>> sub_picture_formats_;

    base::Promise<bool> opened_;
};

// Reads on one thread and writes on another.
class CMultiThread final : public WritingThread {
public:
    using WritingThread::WritingThread;
    ~CMultiThread() override { Stop(); }
    void Suspend() override;
    void Resume() override;

private:
    void Run() override;
    void Interrupt() override;
    // Whether the output is whole.
    bool WriteAll(CReaderThread& reader);

    std::mutex reader_mutex_;
    std::unique_ptr<CReaderThread> reader_;
};

}
