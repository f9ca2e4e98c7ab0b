using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Inspector;

/// <summary>A list of blocks: their number, and a picker for each.</summary>
public sealed class GameObjectsField : Component, IView, IUiBinding<IEnumerable<SceneObject?>>
{
    /// <summary>Limits the number that the author can type, so that a typing mistake doesn't create a million pickers.</summary>
    private const int MaxEntries = 500;

    private readonly UiTheme theme = UiTheme.Current;
    private readonly List<GameObjectField> pickers = [];
    private InputBox countField = null!;
    private SceneObject?[] value = [];

    /// <summary>The blocks before the author typed a new number. Typing 12 starts with 1, which must not delete the others.</summary>
    private SceneObject?[]? beforeTyping;

    public event Action<IEnumerable<SceneObject?>>? OnValueChanged;

    public IEnumerable<SceneObject?> Value
    {
        get => value;
        set
        {
            this.value = [.. value];
            countField.AsInt().Value = this.value.Length;
            ShowPickers();
        }
    }

    void IView.Build()
    {
        this.AsColumn(gap: Space.Tiny, Row(countField = View<InputBox>().Sized(width: 96, flexibleWidth: 0)));
        countField.AsInt().OnValueChanged += Resize;
        countField.AddValidator<FuncValidator>().Func = static text => TypedNumber.ReadWhole(text) is >= 0 and <= MaxEntries;
        countField.Field.EditEnded += _ => beforeTyping = null;
        Value = [];
    }

    private void Resize(int count)
    {
        beforeTyping ??= value;
        Value = beforeTyping.PadRight(count);
        OnValueChanged?.Invoke(value);
    }

    private void ShowPickers()
    {
        using var usage = theme.MakeCurrent();
        while (pickers.Count > value.Length)
        {
            DestroyLater(pickers[^1].Hidden().SceneObject);
            pickers.RemoveAt(pickers.Count - 1);
        }

        while (pickers.Count < value.Length) AddPicker(pickers.Count);
        for (var i = 0; i < value.Length; i++) pickers[i].Value = value[i];
    }

    private void AddPicker(int index)
    {
        pickers.Add(this.Add(View<GameObjectField>()));
        pickers[index].OnValueChanged += picked =>
        {
            value[index] = picked as SceneObject;
            OnValueChanged?.Invoke(value);
        };
    }
}
