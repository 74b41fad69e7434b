// Describes the data that filters exchange, for example the sample rate and the number of channels.
#pragma once

#include "platform/com/Unknown.h"

constexpr GUID GUID_NULL = {};
constexpr GUID MEDIATYPE_Audio = ToGuid("73647561-0000-0010-8000-00AA00389B71");
constexpr GUID MEDIASUBTYPE_PCM = ToGuid("00000001-0000-0010-8000-00AA00389B71");
constexpr GUID MEDIASUBTYPE_IEEE_FLOAT = ToGuid("00000003-0000-0010-8000-00AA00389B71");
constexpr GUID FORMAT_WaveFormatEx = ToGuid("05589F81-C356-11CE-BF01-00AA0055595A");

constexpr WORD WAVE_FORMAT_PCM = 1;
constexpr WORD WAVE_FORMAT_IEEE_FLOAT = 3;
constexpr WORD WAVE_FORMAT_EXTENSIBLE = 0xFFFE;

#pragma pack(push, 1)
struct WAVEFORMATEX {
    WORD wFormatTag;
    WORD nChannels;
    DWORD nSamplesPerSec;
    DWORD nAvgBytesPerSec;
    WORD nBlockAlign;
    WORD wBitsPerSample;
    WORD cbSize;
};
#pragma pack(pop)
static_assert(sizeof(WAVEFORMATEX) == 18);

// pbFormat points to a block from CoTaskMemAlloc. For FORMAT_WaveFormatEx, it contains a WAVEFORMATEX.
struct AM_MEDIA_TYPE {
    GUID majortype;
    GUID subtype;
    BOOL bFixedSizeSamples;
    BOOL bTemporalCompression;
    ULONG lSampleSize;
    GUID formattype;
    IUnknown* pUnk;
    ULONG cbFormat;
    BYTE* pbFormat;
};
static_assert(sizeof(AM_MEDIA_TYPE) == 88);

// If a function of an interface returns a media type, its caller must free it: with FreeMediaType if
// CopyMediaType has filled the type, and with DeleteMediaType if CreateMediaType has created it.
HRESULT CopyMediaType(AM_MEDIA_TYPE* target, const AM_MEDIA_TYPE& source);
void FreeMediaType(AM_MEDIA_TYPE& type);                     // frees only what `type` points to
AM_MEDIA_TYPE* CreateMediaType(const AM_MEDIA_TYPE& source); // returns null if there is not enough memory
void DeleteMediaType(AM_MEDIA_TYPE* type);                   // also frees `type` itself

// A media type that frees its format block automatically.
class CMediaType : public AM_MEDIA_TYPE {
public:
    CMediaType() : AM_MEDIA_TYPE() {}
    explicit CMediaType(const AM_MEDIA_TYPE& source);
    CMediaType(const CMediaType& source) : CMediaType(static_cast<const AM_MEDIA_TYPE&>(source)) {}
    CMediaType(CMediaType&& source) noexcept;
    ~CMediaType() { FreeMediaType(*this); }
    CMediaType& operator=(CMediaType source) noexcept;

    bool SetFormat(const void* format, ULONG size);
    bool operator==(const AM_MEDIA_TYPE& other) const;
    bool operator==(const CMediaType& other) const {
        return *this == static_cast<const AM_MEDIA_TYPE&>(other);
    }
};
