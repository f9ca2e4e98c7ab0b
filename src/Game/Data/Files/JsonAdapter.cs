using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>Reads and writes a record as JSON. Unlike <see cref="Data{T}"/>, it has no default record and throws all errors.</summary>
/// <param name="cache">Whether the text is read only once. Later reads return the record that was last read or written.</param>
public sealed class JsonAdapter<T>(JsonIoLayer layer, bool cache)
{
    public static readonly JsonSerializerSettings Settings = JsonProfiles.Sparse();

    /// <summary>Whether <see cref="cached"/> has been loaded from the file. It can still be null, if the file contains no record.</summary>
    private bool alreadyCached;
    private T? cached;

    public event Action<T?>? AfterRead;

    /// <summary>Raised before a record is written. Event handlers may still change it.</summary>
    public event Action<T?>? BeforeWrite;

    public T? Read()
    {
        var canUseCache = cache && alreadyCached;
        if (!canUseCache)
        {
            cached = Utils.FromJson<T>(layer.Read(), Settings);
            alreadyCached = true;
        }

        AfterRead?.Invoke(cached);
        return cached;
    }

    public void Write(T? value)
    {
        cached = value;
        BeforeWrite?.Invoke(value);
        layer.Write(JsonConvert.SerializeObject(value, Settings));
    }
}
