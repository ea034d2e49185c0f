#pragma once

#include <filesystem>
#include <string>

namespace Testing {

/// A job that has reached the queue. Jobs are read with poppler's programs; a failure throws.
class PrintedJob {
public:
    /// One in PostScript is made a PDF, as by a queue that writes PDFs.
    explicit PrintedJob(const std::filesystem::path& document);

    const std::filesystem::path& Pdf() const { return m_pdf; }

    /// What one of poppler's programs prints about it, as for "pdffonts" or "pdfimages -list".
    std::string Read(const std::string& command, const std::string& afterFile = {}) const;

    /// UTF-8, with each run of white space as one blank. Page 0 stands for all.
    std::string Text(int page = 0) const;
    int PageCount() const;

    /// In bytes, as it came.
    std::uintmax_t Size() const { return std::filesystem::file_size(m_document); }

    /// Writes PREFIX-1.png and so on.
    void SavePictures(const std::filesystem::path& prefix, int dotsPerInch = 96) const;

    /// What the print system was asked for, such as "job-name", "media" or "copies"; empty when it was not.
    std::string Attribute(const std::string& name) const;

private:
    std::filesystem::path m_document;
    std::filesystem::path m_pdf;
};

/// A cupsd of the test's own, which this process and its later children use while the object exists. Its queues are
/// "Office" (the default: A4, A3 and a postcard, with edges of 5 mm, and features of its own, not all of which go
/// together), "Photo" (postcards and two narrow rolls; the network knows its printer as "Darkroom") and "Laser" (A4 and
/// A5, in PostScript). Only if asked for, there is a "Booklet" (A5). They accept jobs and never print them. Before
/// Start and after Stop there is no printer. Failures throw.
class PrintServer {
public:
    enum class Queues { Accepting, Rejecting, OnlyPhoto, OnlyLaser, OnlyBooklet, None };

    PrintServer();
    ~PrintServer();
    PrintServer(const PrintServer&) = delete;
    PrintServer& operator=(const PrintServer&) = delete;

    /// Also while it runs. Jobs outlast a stop.
    void Start(Queues queues = Queues::Accepting);
    void Stop();
    /// It takes connections and answers nothing, until it wakes, is started anew or stopped.
    void FallSilent() const;
    void WakeUp() const;

    /// Without those that were cancelled.
    int JobCount() const;

    /// From 1, in the order of their arrival.
    PrintedJob Job(int number) const;

private:
    std::filesystem::path m_folder; ///< Directly in /tmp, for a socket's path has to be short.
    int m_daemon = 0;
};

} // namespace Testing
