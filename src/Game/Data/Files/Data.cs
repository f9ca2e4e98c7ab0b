using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Rollendra.Game.Data;

/// <summary>A record that is saved to disk, such as the progress, the settings or the skins.</summary>
/// <param name="defaultValueFactory">Creates the default record, for the first start and if the saved record is unreadable.</param>
/// <param name="asyncSave">Whether the file is written in the background. The record may be changed again as soon as Save returns.</param>
public sealed class Data<T>(JsonIoLayer layer, Func<T>? defaultValueFactory, bool asyncSave) : IStoredRecord where T : class
{
    public static readonly JsonSerializerSettings JsonSettings = JsonProfiles.Plain();

    private readonly Lock writeLock = new();
    private string newestJson = "";

    /// <summary>Whether the saved text contains data that couldn't be read. The next save backs it up first.</summary>
    private bool needsBackup;
    private volatile Exception? saveError;

    /// <summary>The record. Changes are only stored by the next <see cref="Save"/>.</summary>
    public T Value = defaultValueFactory?.Invoke()!;

    public Func<T>? DefaultValueFactory { get; } = defaultValueFactory;

    public Exception? SaveError => saveError;

    /// <summary>Raised when <see cref="Value"/> was replaced by another object.</summary>
    public event Action? OnLoad;

    public event Action? OnSave;

    /// <summary>
    /// Loads the record. If it is missing or unreadable, saves the default record instead, after a backup of the unreadable file. Throws if
    /// the file can't be opened: it may be intact, and must not be overwritten.
    /// </summary>
    public void Load()
    {
        Background.FinishWriting();
        try
        {
            var text = layer.Read()
                ?? throw new InvalidDataException($"The stored {typeof(T).Name} was changed, or comes from another device.");
            Value = Parse(text) ?? DefaultValueFactory?.Invoke()!;
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
        {
            EngineLog.Info($"{error.Message} It is made now.");
            Clear();
            return;
        }
        catch (Exception error) when (error is not (IOException or UnauthorizedAccessException))
        {
            EngineLog.Exception(error);
            needsBackup = true;
            Clear();
            return;
        }

        OnLoad.NotifyAll();
    }

    /// <summary>
    /// Parses the record. Skips invalid values, which may come from manual changes or from another version, and sets
    /// <see cref="needsBackup"/> so that they aren't lost. Throws if the text isn't JSON.
    /// </summary>
    private T? Parse(string text)
    {
        if (string.IsNullOrWhiteSpace(text)) return null;
        using var reader = new HandEditedJsonReader(new StringReader(text)) { DateParseHandling = DateParseHandling.None };
        var settings = JsonProfiles.Plain();
        settings.NullValueHandling = NullValueHandling.Ignore;
        settings.Error = (_, error) =>
        {
            EngineLog.Exception(error.ErrorContext.Error);
            error.ErrorContext.Handled = true;
            needsBackup = true;
        };
        return JToken.Load(reader).ToObject<T>(JsonSerializer.Create(settings));
    }

    /// <summary>Saves the record. Never throws: errors are logged and returned by <see cref="SaveError"/>.</summary>
    public void Save()
    {
        try
        {
            var json = JsonConvert.SerializeObject(Value, JsonSettings);
            if (asyncSave) WriteInBackground(json);
            else Write(json);
        }
        catch (Exception error)
        {
            KeepSaveError(error);
        }

        OnSave.NotifyAll();
    }

    /// <summary>Replaces the record by the default one, raises <see cref="OnLoad"/> and saves.</summary>
    public void Clear()
    {
        if (DefaultValueFactory != null) Value = DefaultValueFactory();
        OnLoad.NotifyAll();
        Save();
    }

    /// <summary>Writes the text on another thread. If several texts are waiting to be written, only the newest one is.</summary>
    private void WriteInBackground(string json)
    {
        Volatile.Write(ref newestJson, json);
        Background.Write(() =>
        {
            lock (writeLock)
            {
                var isOutdated = !ReferenceEquals(Volatile.Read(ref newestJson), json);
                if (isOutdated) return;
                try
                {
                    Write(json);
                }
                catch (Exception error)
                {
                    KeepSaveError(error);
                }
            }
        });
    }

    private void Write(string json)
    {
        // If the backup fails, this throws, and the old file isn't overwritten.
        if (needsBackup) layer.BackUp();
        needsBackup = false;
        layer.Write(json);
        saveError = null;
    }

    private void KeepSaveError(Exception error)
    {
        EngineLog.Exception(error);
        saveError = error;
    }
}
