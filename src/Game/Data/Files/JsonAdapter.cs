using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Rollendra.Game.Data;

/// <summary>Reads and writes records of one type in a JSON text; what the text leaves out is empty.</summary>
/// <param name="cache">Only the first reading goes to the text.</param>
public sealed class JsonAdapter<T>(JsonIoLayer layer, bool cache)
{
    public static readonly JsonSerializerSettings Settings = new()
    {
        Formatting = Formatting.Indented,
        DefaultValueHandling = DefaultValueHandling.IgnoreAndPopulate,
        ObjectCreationHandling = ObjectCreationHandling.Replace,
        ConstructorHandling = ConstructorHandling.AllowNonPublicDefaultConstructor,
        Converters = [new StringEnumConverter()],
    };

    private T? cached;
    private bool alreadyCached;

    public event Action<T?> AfterRead = static _ => { };

    public event Action<T?> BeforeWrite = static _ => { };

    public T? Read()
    {
        if (!cache || !alreadyCached)
        {
            cached = JsonConvert.DeserializeObject<T>(layer.Read()!, Settings);
            alreadyCached = true;
        }

        AfterRead(cached);
        return cached;
    }

    public void Write(T? value)
    {
        cached = value;
        BeforeWrite(value);
        layer.Write(JsonConvert.SerializeObject(value, Settings));
    }
}
