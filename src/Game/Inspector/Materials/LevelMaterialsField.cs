using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Inspector;

/// <summary>
/// Shows a card for each material of a block. A right click on a card chooses another material. The event only passes the changed entry:
/// an entry of a group can stand for several materials with the same name. Applying an unchanged entry would make them all equal.
/// </summary>
public sealed class LevelMaterialsField : Component, IView, IUiBinding<MaterialMap[]>
{
    private readonly UiTheme theme = UiTheme.Current;
    private readonly List<MaterialFieldPreview> cards = [];

    public event Action<MaterialMap[]>? OnValueChanged;

    public MaterialMap[] Value
    {
        get;
        set
        {
            field = value;
            using var usage = theme.MakeCurrent();
            while (cards.Count > value.Length)
            {
                DestroyLater(cards[^1].Hidden().SceneObject);
                cards.RemoveAt(cards.Count - 1);
            }

            while (cards.Count < value.Length) AddCard(cards.Count);
            for (var i = 0; i < value.Length; i++) cards[i].Material = value[i].Material;
        }
    } = [];

    void IView.Build() => SceneObject.AddComponent<FlowLayout>().Spacing = Space.Tiny;

    private void AddCard(int index) => cards.Add(this.Add(MaterialPicker.MakeCard(material => Choose(index, material))));

    private void Choose(int index, Material material)
    {
        Value[index] = new MaterialMap(Value[index].Key, material);
        cards[index].Material = material;
        OnValueChanged?.Invoke([Value[index]]);
    }
}
