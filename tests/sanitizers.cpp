// What the sanitizers shall not report: outside libraries keep what they made once until the process ends, and are not
// built so that the thread sanitizer could see their locks.

// GCC 12's search for leaks guesses where servers keep their thread-local variables, and crashes where it guesses
// wrong.
extern "C" const char* __asan_default_options()
{
    return "intercept_tls_get_addr=0";
}

extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig\n";
}

extern "C" const char* __tsan_default_suppressions()
{
    return "called_from_lib:libfontconfig\n"
           "called_from_lib:libglib-2.0\n"
           "called_from_lib:libgobject-2.0\n"
           "called_from_lib:libpango-1.0\n"
           "called_from_lib:libpangocairo\n"
           "called_from_lib:libpangoft2\n"
           "called_from_lib:libharfbuzz.so\n"
           "called_from_lib:libcairo.so\n"
           "called_from_lib:libpixman\n"
           "called_from_lib:libfreetype\n"
           "called_from_lib:libass.so\n"
           "called_from_lib:libavcodec.so\n"
           "called_from_lib:libavfilter.so\n"
           "called_from_lib:libavutil.so\n"
           "called_from_lib:libburn.so\n"
           "race:_dl_deallocate_tls\n" // the C library frees the variables of a thread that has ended
           "race:libavcodec\n"
           "race:libavutil\n"
           "race:libburn\n"
           "race:libfontconfig\n"
           "race:libglib\n"
           "race:libpango\n"
           "race:libQt6XcbQpa\n";
}
