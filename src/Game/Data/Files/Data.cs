using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Rollendra.Game.Data;

/// <summary>One record that outlives the program: progress, settings or skins.</summary>
/// <param name="defaultValueFactory">Makes the record for a first start, and whenever the stored one makes no sense.</param>
/// <param name="asyncSave">Saving doesn't hold up the game; what is written is the record as it was when it was saved.</param>
public sealed class Data<T>(JsonIoLayer layer, Func<T>? defaultValueFactory, bool asyncSave) : IStoredRecord where T : class
{
    public static readonly JsonSerializerSettings JsonSettings = JsonProfiles.Plain();

    private readonly Lock writing = new();
    private string newest = "";
    private bool unreadable;
    private volatile Exception? saveError;

    /// <summary>Users change it in place and then save.</summary>
    public T Value = defaultValueFactory?.Invoke()!;

    public Func<T>? DefaultValueFactory { get; } = defaultValueFactory;

    public Exception? SaveError => saveError;

    /// <summary>There is another record now.</summary>
    public event Action? OnLoad;

    public event Action? OnSave;

    /// <summary>
    /// What makes no sense is kept aside, and the default takes its place. Only fails for a file that can't be opened: it may be whole.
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
            unreadable = true;
            Clear();
            return;
        }

        OnLoad.Tell();
    }

    /// <summary>One value that makes no sense, typed by hand or from another version, must not cost all others.</summary>
    private T? Parse(string text)
    {
        if (string.IsNullOrWhiteSpace(text)) return null;
        using var reader = new HandEditedJsonReader(new StringReader(text)) { DateParseHandling = DateParseHandling.None };
        var settings = JsonProfiles.Plain();
        settings.NullValueHandling = NullValueHandling.Ignore;
        settings.Error = (_, error) =>
        {
            EngineLog.Exception(error.ErrorContext.Error);
            unreadable = error.ErrorContext.Handled = true;
        };

        // A text that is no JSON at all still fails here, as a whole.
        return JToken.Load(reader).ToObject<T>(JsonSerializer.Create(settings));
    }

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
            Fail(error);
        }

        OnSave.Tell();
    }

    public void Clear()
    {
        if (DefaultValueFactory != null) Value = DefaultValueFactory();
        OnLoad.Tell();
        Save();
    }

    /// <summary>One after the other; of those that wait only the newest counts.</summary>
    private void WriteInBackground(string json)
    {
        Volatile.Write(ref newest, json);
        Background.Write(() =>
        {
            lock (writing)
            {
                if (!ReferenceEquals(Volatile.Read(ref newest), json)) return;
                try
                {
                    Write(json);
                }
                catch (Exception error)
                {
                    Fail(error);
                }
            }
        });
    }

    private void Write(string json)
    {
        // Only now, so that a text that can't even be moved is not replaced either.
        if (unreadable) layer.SetAside();
        unreadable = false;
        layer.Write(json);
        saveError = null;
    }

    private void Fail(Exception error)
    {
        EngineLog.Exception(error);
        saveError = error;
    }
}
