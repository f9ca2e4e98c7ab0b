using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Rollendra.Engine.App;
using SDL;
using static SDL.SDL3;

namespace Rollendra.Engine.Audio;

/// <summary>The sound device. The game also runs without one, and devices can be removed and added at any time.</summary>
public static unsafe class AudioOutput
{
    private const int MaxFrames = 2048;
    private static readonly float[] buffer = GC.AllocateArray<float>(MaxFrames * 2, pinned: true);
    private static SDL_AudioStream* stream;

    /// <summary>True between <see cref="Open"/> and <see cref="Close"/>, even if there is no device at the moment.</summary>
    private static bool wanted;
    private static bool failed;

    public static bool IsOpen => stream != null;

    public static void Open()
    {
        wanted = true;
        if (IsOpen) return;
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Frequency };
        if (SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO))
            stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, &Fill, 0);
        if (!IsOpen)
        {
            EngineLog.Info($"No sound device: {SDL_GetError()}");
            return;
        }

        Mixer.PrepareAll();
        SDL_ResumeAudioStreamDevice(stream);
    }

    public static void Close()
    {
        wanted = false;
        CloseStream();
    }

    /// <summary>Switches to another device if the current one is removed. Opens an added device if there was none before.</summary>
    public static void Handle(in SDL_Event e)
    {
        if (!wanted || e.adevice.recording) return;
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_AUDIO_DEVICE_REMOVED when IsOpen && e.adevice.which == SDL_GetAudioStreamDevice(stream):
                CloseStream();
                Open();
                break;
            case SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED when !IsOpen:
                Open();
                break;
        }
    }

    private static void CloseStream()
    {
        if (!IsOpen) return;
        SDL_DestroyAudioStream(stream);
        stream = null;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(nint user, SDL_AudioStream* output, int bytes, int total)
    {
        const int bytesOfFrame = 2 * sizeof(float);
        for (var framesLeft = bytes / bytesOfFrame; framesLeft > 0; framesLeft -= MaxFrames)
        {
            var part = buffer.AsSpan(0, 2 * Math.Min(framesLeft, MaxFrames));
            MixSafely(part);
            fixed (float* start = part) SDL_PutAudioStreamData(output, (nint)start, part.Length * sizeof(float));
        }
    }

    /// <summary>Logs exceptions, because an unhandled one on the device's thread would end the program.</summary>
    private static void MixSafely(Span<float> output)
    {
        try
        {
            Mixer.Mix(output);
        }
        catch (Exception error)
        {
            output.Clear();
            if (!failed) EngineLog.Exception(error);
            failed = true;
        }
    }
}
