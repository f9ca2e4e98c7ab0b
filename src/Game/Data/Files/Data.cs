using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Rollendra.Game.Data;

/// <summary>One record that outlives the program: progress, settings or skins.</summary>
/// <param name="defaultValueFactory">Makes the record for a first start, and whenever the stored one can't be used.</param>
/// <param name="asyncSave">Whether another thread writes the file. It gets the record as it is at the time of saving.</param>
public sealed class Data<T>(JsonIoLayer layer, Func<T>? defaultValueFactory, bool asyncSave) : IStoredRecord where T : class
{
    public static readonly JsonSerializerSettings JsonSettings = JsonProfiles.Plain();

    private readonly Lock writeLock = new();
    private string newestJson = "";
    private bool mustSetAside;
    private volatile Exception? saveError;

    /// <summary>To change the record, edit it in place and then save.</summary>
    public T Value = defaultValueFactory?.Invoke()!;

    public Func<T>? DefaultValueFactory { get; } = defaultValueFactory;

    public Exception? SaveError => saveError;

    /// <summary>Raised when another record has taken the place of <see cref="Value"/>.</summary>
    public event Action? OnLoad;

    public event Action? OnSave;

    /// <summary>
    /// Reads the record. If it can't be used, the default takes its place and the old file is kept under another name. Only throws if the
    /// file can't be opened, because it may be intact.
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
            mustSetAside = true;
            Clear();
            return;
        }

        OnLoad.NotifyAll();
    }

    /// <summary>
    /// Reads the record from its JSON. Skips single values that make no sense, typed by hand or from another version, so that the others
    /// are kept.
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
            mustSetAside = true;
        };

        // Throws for text that isn't JSON at all.
        return JToken.Load(reader).ToObject<T>(JsonSerializer.Create(settings));
    }

    /// <summary>Never throws. An error is logged, and kept in <see cref="SaveError"/>.</summary>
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

    public void Clear()
    {
        if (DefaultValueFactory != null) Value = DefaultValueFactory();
        OnLoad.NotifyAll();
        Save();
    }

    /// <summary>Writes one text after the other. Of several that wait, only the newest is written.</summary>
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
        // Not earlier: if the unreadable file can't be moved, this throws, and so the file isn't overwritten either.
        if (mustSetAside) layer.SetAside();
        mustSetAside = false;
        layer.Write(json);
        saveError = null;
    }

    private void KeepSaveError(Exception error)
    {
        EngineLog.Exception(error);
        saveError = error;
    }
}
