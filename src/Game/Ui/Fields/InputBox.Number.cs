using System.Globalization;

namespace Rollendra.Game.Ui;

/// <summary>An input box seen as a number.</summary>
public sealed class InputBox<T> : IUiBinding<T>, IOwnedBinding where T : struct, IFormattable
{
    private readonly InputBox box;
    private readonly Func<string?, T?> read;

    internal InputBox(InputBox box, Func<string?, T?> read, string complaint)
    {
        this.box = box;
        this.read = read;
        var check = box.AddValidator<FuncValidator>();
        check.Func = text => read(text) != null;
        check.Message = complaint;
        box.ForNumbers(check.Func).OnValueChanged += _ => OnValueChanged?.Invoke(Value);
    }

    public event Action<T>? OnValueChanged;

    public EngineObject Owner => box;

    /// <summary>The same number leaves the text alone, so that "1." survives its own echo.</summary>
    public T Value
    {
        get => read(box.Value) ?? default;
        set
        {
            var beingTyped = box.IsValid || box.Field.HasKeyboard;
            if (!beingTyped || !value.Equals(read(box.Value))) box.Value = value.ToString(null, CultureInfo.InvariantCulture);
        }
    }
}
