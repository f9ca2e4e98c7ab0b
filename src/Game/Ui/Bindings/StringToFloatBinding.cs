using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>Lets a text control edit a number. Text that isn't a number is converted to 0.</summary>
public sealed class StringToFloatBinding : IUiBinding<float>
{
    private readonly IUiBinding<string> text;

    public StringToFloatBinding(IUiBinding<string> text)
    {
        this.text = text;
        text.OnValueChanged += typed => OnValueChanged?.Invoke(Parse(typed));
    }

    public event Action<float>? OnValueChanged;

    public float Value
    {
        get => Parse(text.Value);
        set => text.Value = value.ToString(CultureInfo.InvariantCulture);
    }

    private static float Parse(string typed) => TypedNumber.Read(typed) ?? 0;
}
