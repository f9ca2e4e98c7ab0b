using Rollendra.Engine.Audio;

namespace Rollendra.Game.Core;

/// <summary>Reads sound files without blocking the game.</summary>
public static class BehaviourExtensions
{
    /// <summary>
    /// Returns null if the file can't be read. The task fails if the file holds no sound, and never ends if the component's object is
    /// destroyed or deactivated meanwhile.
    /// </summary>
    public static Task<AudioClip?> LoadClipAtPath(this Component mono, string path)
    {
        var clip = new TaskCompletionSource<AudioClip?>();
        mono.StartRoutine(LoadClipAtPath(path, clip.SetResult, clip.SetException));
        return clip.Task;
    }

    /// <summary>Reads a sound file in a routine, which calls one of the two callbacks at its end.</summary>
    public static IEnumerator<Wait> LoadClipAtPath(string path, Action<AudioClip?> callback, Action<Exception> exception)
    {
        var reading = Read(path);
        yield return Wait.Until(() => reading.IsCompleted);
        try
        {
            callback(reading.GetAwaiter().GetResult());
        }
        catch (Exception error)
        {
            exception(error);
        }
    }

    /// <summary>Returns null if the file can't be opened. Throws if it has no sound that can be played.</summary>
    private static async Task<AudioClip?> Read(string path)
    {
        var file = Path.GetFullPath(path);
        try
        {
            var clip = await AudioFiles.ReadAsync(file);
            if (clip.Length > 0) return clip;
        }
        catch (InvalidDataException)
        {
            // Reported below, like a file without sound.
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Info(error.Message);
            return null;
        }

        throw new ArgumentException($"Could not load audio clip. Missing or unsupported.\n{new Uri(file)}");
    }
}
