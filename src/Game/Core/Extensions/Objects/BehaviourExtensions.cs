using Rollendra.Engine.Audio;

namespace Rollendra.Game.Core;

/// <summary>Loads sound files in the background.</summary>
public static class BehaviourExtensions
{
    /// <summary>
    /// Returns null if the file can't be opened, and fails if it isn't a valid sound. The task never completes if the component's object is
    /// destroyed or deactivated before.
    /// </summary>
    public static Task<AudioClip?> LoadClipAtPath(this Component mono, string path)
    {
        var clip = new TaskCompletionSource<AudioClip?>();
        mono.StartRoutine(LoadClipAtPath(path, clip.SetResult, clip.SetException));
        return clip.Task;
    }

    /// <summary>Coroutine that loads a sound file and passes it to the callback.</summary>
    /// <param name="exception">Called if the file isn't a valid sound, or if the callback itself throws.</param>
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

    /// <summary>Returns null if the file can't be opened. Throws if it isn't a valid sound.</summary>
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
            // Handled below, like an empty sound.
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Info(error.Message);
            return null;
        }

        throw new ArgumentException($"Could not load audio clip. Missing or unsupported.\n{new Uri(file)}");
    }
}
