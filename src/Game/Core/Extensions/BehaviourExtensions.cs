using Rollendra.Engine.Audio;

namespace Rollendra.Game.Core;

public static class BehaviourExtensions
{
    /// <summary>
    /// Reads a sound beside the game. None for a file that can't be read; the task fails when the file holds no sound, and never ends
    /// when the component goes before.
    /// </summary>
    public static async Task<AudioClip?> LoadClipAtPath(this Component mono, string path)
    {
        var file = Path.GetFullPath(path);
        var reading = AudioFiles.ReadAsync(file);
        var read = new TaskCompletionSource();
        mono.After(Wait.Until(() => reading.IsCompleted), read.SetResult);
        await read.Task;

        try
        {
            var clip = await reading;
            if (clip.Length > 0) return clip;
        }
        catch (InvalidDataException)
        {
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            EngineLog.Info(error.Message);
            return null;
        }

        throw new ArgumentException($"Could not load audio clip. Missing or unsupported.\n{new Uri(file)}");
    }
}
