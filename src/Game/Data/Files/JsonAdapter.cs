using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>Reads and writes one record through a text layer. It has no default to fall back on: errors reach the caller.</summary>
/// <param name="cache">Whether the layer is read only once. From then on, the record that was last read or written is returned.</param>
public sealed class JsonAdapter<T>(JsonIoLayer layer, bool cache)
{
    public static readonly JsonSerializerSettings Settings = JsonProfiles.Sparse();

    private bool alreadyCached;
    private T? cached;

    public event Action<T?>? AfterRead;

    /// <summary>Raised before a record is written. Changes that a listener makes to it are written too.</summary>
    public event Action<T?>? BeforeWrite;

    public T? Read()
    {
        if (!cache || !alreadyCached)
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
