#ifndef VELMORA5_H
#define VELMORA5_H

/* Files of typed items and values. This header compiles as C. */

#if defined(__GNUC__)
#define VM5_API __attribute__((visibility("default")))
#else
#define VM5_API
#endif

#ifdef __cplusplus
extern "C" {
#endif

/* The library's version, such as "1.2.0". */
VM5_API const char* VM5_version(void);

#ifdef __cplusplus
}
#endif

#endif
