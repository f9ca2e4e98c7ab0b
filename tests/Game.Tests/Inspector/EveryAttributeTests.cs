/*
 * Goes through the rows that blocks, addable fragments and scripts offer, and enters another value
 * in each kind of attribute. Each test first places things that references can point to, then
 * places a block and hands it to CheckRowsAndDuplicateThenDelete. That method checks the rows with
 * ChangesWhenEdited, which uses EnterAnotherValue to operate the field and compares the stored
 * text before and after. It then duplicates the block, compares the two and deletes both. Problems
 * are gathered in a shared list, so that a single run reports them together.
 */
using System.Globalization;
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Inspector;
using Rollendra.Game.Scripting;
using Rollendra.Game.Tests.Scripting;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests.Inspector;

/// <summary>Edits every attribute that a block can have in the inspector, and checks what would be stored.</summary>
public sealed class EveryAttributeTests : InspectorTest
{
    /// <summary>
    /// Filled instead of asserting at once, since the first problem would otherwise hide those of
    /// later blocks.
    /// </summary>
    private readonly List<string> failures = [];
    /// <summary>
    /// Attributes already edited in this test, by fragment type, fragment name and attribute name.
    /// Many templates share fragments, and editing the same attribute again for each would take
    /// long and show little.
    /// </summary>
    private readonly HashSet<(Type, string?, string)> tried = [];

    [Fact]
    public void Each_attribute_of_each_template_can_be_edited()
    {
        PlaceThingsToPick();
        foreach (var id in LevelDeserializer.Prefabs.Keys)
        {
            // Leaves the new block selected, and the check below works on the selection.
            Editor.Place(id);
            CheckRowsAndDuplicateThenDelete(id);
        }

        Assert.True(failures.Count == 0, string.Join("\n", failures));
    }

    [Fact]
    public void Each_attribute_of_each_addable_fragment_can_be_edited()
    {
        PlaceThingsToPick();

        // What scripts offer has its own test.
        foreach (var (name, add) in BlockFragment.DynamicComopnents.Where(entry => entry.Key != "scriptgraph"))
        {
            Builder.PrefabProvider.AddFragment(Editor.Place("Block"), add);
            // Shows the panel's rows anew, so that those of the fragment just added are among
            // them.
            Panel.Select();
            CheckRowsAndDuplicateThenDelete(name);
        }

        Assert.True(failures.Count == 0, string.Join("\n", failures));
    }

    [Fact]
    public void Each_type_of_attribute_that_a_script_offers_can_be_edited()
    {
        PlaceThingsToPick();
        // Gives the script's audiosource attribute something to refer to. It goes on another block
        // than the scripted one.
        Editor.Place("Block").AddComponent<AudioSource>();
        var types = "float int bool string vector2 vector3 color playerslot lighttype easetype "
            + "gameobject transform collider renderer material audiosource";

        // One attribute of each type, which is also its name.
        PlaceScripted(string.Join(' ', types.Split(' ').Select(type => $"{type}:@{type}=")));
        // The text above names 16 types. The row that picks the script itself is left out of the
        // count.
        Assert.Equal(16, Rows.Count(row => row.Fragment is ScriptGraphFragment && row.Value is not Script));
        CheckRowsAndDuplicateThenDelete("script");

        Assert.True(failures.Count == 0, string.Join("\n", failures));
    }

    [Fact]
    public void A_script_keeps_its_references_to_blocks()
    {
        PlaceScripted("Door:@gameobject= Zone:@collider=");
        // Placed after the block that refers to it. When the level is read, the reference
        // therefore points to a block that comes later in the file.
        var later = Editor.Place("Block", "Later");
        Editor.Select("Scripted");
        Editor.Host.Step(0.1f);
        Row("DOOR").Value = later;
        Row("ZONE").Value = later.GetComponent<Collider>();
        Editor.SaveAndReopen();

        // Reopening creates new objects, so block and target are both looked up again instead of
        // being compared with the old ones.
        var attributes = Editor.Find("Scripted").GetComponent<ScriptGraphFragment>()!.Attributes;
        var target = Editor.Find("Later");
        Assert.Equal([target, target.GetComponent<Collider>()], attributes.Take(2).Select(attribute => attribute.Value));
    }

    /// <summary>
    /// Writes the script to the level's folder, loads it and adds it to a new block. The order
    /// matters: the provider must have read the file before a fragment can be made from its name. A
    /// second call replaces the script.
    /// </summary>
    private void PlaceScripted(string sketch)
    {
        var folder = Utils.CreateDir(Builder.ResourceManager.Path, "scripts").FullName;
        File.WriteAllText(Path.Combine(folder, "Own.json"), ScriptNotation.ToFileContent(sketch));
        Builder.ResourceManager.ScriptProvider.Load();
        Builder.PrefabProvider.AddFragment(Editor.Place("Block", "Scripted"), ScriptGraphFragment.FromGraph("Own"));
        Panel.Select();
    }

    /// <summary>
    /// Without these, pickers for triggers, checkpoints and the like could offer nothing, and their
    /// rows would be reported as keeping their value.
    /// </summary>
    private void PlaceThingsToPick()
    {
        Editor.Place("Trigger");
        Editor.Place("Checkpoint");
        Editor.Place("Boundary");
        Builder.PrefabProvider.AddFragment(Editor.Place("Block"), BlockFragment.DynamicComopnents["proximity"]);
    }

    /// <summary>Edits the selected block, compares a duplicate with it, and deletes both.</summary>
    private void CheckRowsAndDuplicateThenDelete(string owner)
    {
        var block = Editor.Selected!;
        // Taken before the step in which the inspector shows its rows. A field that writes back a
        // rounded or default value on being shown is found by comparing the two.
        var untouched = Builder.Seriliazer.CreateBlock(block.Transform);
        Editor.Host.Step(0.1f);
        if (!untouched.Equals(Builder.Seriliazer.CreateBlock(block.Transform))) failures.Add($"{owner} changes by being looked at");

        // The count is read in each pass and the row fetched by index, because an edit can change
        // which rows there are.
        for (var i = 0; i < Rows.Count; i++)
        {
            var row = Rows[i];
            var description = $"{owner} / {row.Fragment.Name} / {row.Attribute.Name} ({row.ValueType.Name})";
            if (row.Value is MaterialMap[] maps && maps.Any(map => map.Key == "")) failures.Add($"{description} has a nameless material");
            // Recorded before the edit. A missing field is reported even for an attribute that was
            // tried before, but the edit itself is done once.
            var isNew = tried.Add((row.Fragment.GetType(), row.Fragment.Name, row.Attribute.Name));
            if (row.Field is null) failures.Add($"{description} has no field");
            else if (isNew && !IsReadOnly(row) && !ChangesWhenEdited(row)) failures.Add($"{description} keeps its value");
        }

        // The duplicate must also have materials that differ from the template's.
        var paint = Builder.ResourceManager.MaterialProvider.GetMaterial("Light")!;
        if (block.GetComponent<RendererFragment>()?.Materials is { } materials)
            materials.Value = Array.ConvertAll(materials.Value, map => new MaterialMap(map.Key, paint));

        // A duplicate is built from what would be stored.
        Builder.SelectedPrefab.Value = block;
        var (positions, painted) = (Shape(block), Materials(block));
        Builder.DuplicatePrefab();
        var loaded = Shape(Editor.Selected!);
        // The counts are compared first, because Zip stops at the end of the shorter list and
        // would miss additional parts.
        if (positions.Count != loaded.Count || positions.Zip(loaded).Any(pair => (pair.First - pair.Second).Length > 0.01f))
            failures.Add($"{owner} looks different once it is loaded");
        if (!painted.SequenceEqual(Materials(Editor.Selected!))) failures.Add($"{owner} has other materials once it is loaded");
        // The duplicate is the selected one here, so it goes first. Then the block is selected and
        // deleted, which leaves the level as it was for the next one.
        Builder.DeletePrefab();
        Builder.SelectedPrefab.Value = block;
        Builder.DeletePrefab();
    }

    /// <summary>Where a block's parts lie, where they point, and how large they are, without parts that only the editor shows.</summary>
    private static List<Vector3> Shape(SceneObject block) =>
    [
        .. from part in block.GetComponentsInChildren<Renderer>()
           where part is not LineRenderer && !EditorBehaviour.IsOnlyForEditor(part.SceneObject)
           let extent = part is MeshRenderer ? part.Bounds.Size : part is ParticleSystem wind ? wind.Direction : default
           from measure in new[] { part.Transform.Position, part.Transform.Forward, extent }
           select measure,
    ];

    /// <summary>
    /// Compares by name and in order. A part without a material yields null, so that a lost
    /// material is noticed too.
    /// </summary>
    private static List<string?> Materials(SceneObject block) =>
    [
        .. from part in block.GetComponentsInChildren<MeshRenderer>()
           where !EditorBehaviour.IsOnlyForEditor(part.SceneObject)
           from material in part.SharedMaterials
           select material?.Name,
    ];

    private static bool IsReadOnly(AttributeRow row)
    {
        // "placeholder" only exists so that its fragment is stored, and "Cache" is calculated by its block.
        if (row.Attribute.Name is "placeholder" or "Cache") return true;

        // There may be nothing to choose from, such as prizes in a campaign that has none.
        return row.Value is Options { options.Length: 0 } || row.Field is StringReadonlyField;
    }

    /// <summary>
    /// Compares the stored text instead of the value, as an edit counts when it would be saved.
    /// </summary>
    private bool ChangesWhenEdited(AttributeRow row)
    {
        var before = row.Fragment.Save(row.Attribute);
        // Some rows are hidden, and a hidden field can't be operated.
        row.SceneObject.Active = true;
        Editor.Host.Step();
        EnterAnotherValue(row, row.Field!);
        // Takes the focus away, which ends the typing. The step after it lets the field pass its
        // value on before it is stored again.
        EventSystem.Select(null);
        Editor.Host.Step();
        return row.Fragment.Save(row.Attribute) != before;
    }

    /// <summary>
    /// Operates the field according to its type, so that its value is certain to differ if the
    /// field works. A new type of field needs its own case here, unless clicking its first
    /// selectable part changes it.
    /// </summary>
    private void EnterAnotherValue(AttributeRow row, Component field)
    {
        switch (field)
        {
            case Slider slider:
                // Moves away from the lower end when the slider stands there, and towards it
                // otherwise. So it also moves when it stands at the upper end.
                slider.OnMove(new MoveEvent { Direction = slider.Value > slider.Min ? MoveDirection.Left : MoveDirection.Right });
                break;
            case FloatRangeField or DualRangeField:
                Write(field, "0.25");
                break;
            case InputBox or Vector2Field or Vector3Field or Vector4Field or GameObjectsField:
                // Stays near the old number, because many have limits.
                var number = field.GetComponentInChildren<InputBox>()!.Value.ToFloat();
                // 0.5 becomes 0.25, 5 becomes 4, 0 becomes 1 and 2 becomes 3. Numbers between 0
                // and 1 stay in that range, and larger ones don't grow past a limit.
                var other = number is > 0 and < 1 ? number / 2 : number > 2 ? number - 1 : number + 1;
                Write(field, other.ToString(CultureInfo.InvariantCulture));
                // The number typed above is the list's length, so there is an entry to fill now.
                if (field is GameObjectsField) PickAnother(field);
                break;
            case Combobox or GameObjectField or OptionsSelectField:
                PickAnother(field);
                break;
            case MaterialsField or LevelMaterialsField:
                var card = field.GetComponentInChildren<MaterialFieldPreview>()!;
                User.Click(card, MouseButton.Right);
                // Compares names, since picking the material that the card already has would count
                // as no change.
                User.Click(SceneManager.Find<QuickPicker>()!.GetComponentsInChildren<MaterialFieldPreview>()
                    .First(offer => offer.Material!.Name != card.Material?.Name));
                break;
            case ColorArrayField:
                User.Click(field.GetComponentInChildren<ColorBox>()!);
                Write(SceneManager.Find<ColorPicker>()!.GetComponentsInChildren<InputBox>()[^2], "17"); // alpha
                User.Click(GoogleIcons.check);
                break;
            case CurveField { Mode: CurveField.EditorMode.Mode2D }:
                User.Click(field.GetComponentInChildren<PlotBezier>()!);
                foreach (var text in new[] { GoogleIcons.list, "HALF CIRCLE BOTOM", GoogleIcons.check }) User.Click(text);
                break;
            case CurveField:
                User.Click(field.GetComponentInChildren<OldButton>()!);
                // Shown in the scene, this curve has no text to type into. Its last point is moved
                // instead, and the step in ChangesWhenEdited takes that over.
                row.Target.GetComponentsInChildren<BezierPointGizmo>()[^1].Transform.LocalPosition += Vector3.One;
                break;
            case ResourcePicker:
                var file = Path.Combine(Builder.ResourceManager.Path, "file");
                field.GetComponentInChildren<EditorFilePicker>()!.Ask = _ => Task.FromResult<string?>(file);
                // Must be in place before the click, as choosing this file may log an error with
                // that word.
                LoggedErrors.Allow("file");
                User.Click(FindButton(field, GoogleIcons.folder));
                break;
            case BoolGridField:
                User.Click(field.GetComponentInChildren<BoolGridField.Cell>()!);
                break;
            case OldButton when row.Value is AdapterBindings:
                foreach (var text in new[] { "EDIT", GoogleIcons.add, "Block - transform - Scale", GoogleIcons.check }) User.Click(text);
                Confirm();
                break;
            default:
                // Covers fields that change with a single click on their first selectable part.
                User.Click(field.GetComponentInChildren<Selectable>()!);
                break;
        }
    }

    private void Write(Component field, string text)
    {
        // Selecting the box directly works wherever the row lies in the panel. If the field is a
        // box itself, the search finds it too.
        field.GetComponentInChildren<InputBox>()!.Field.Select();
        User.Type(text);
    }

    private void PickAnother(Component field)
    {
        User.Click(field.GetComponentInChildren<PickerField>()!);
        // If no popup opens or its entries are all chosen, nothing is clicked. The attribute then
        // stays the same and is reported by the caller.
        var entries = SceneManager.Find<Popup>()?.GetComponentsInChildren<ListViewItem>();
        if (entries?.Find(entry => !entry.IsChosen) is { } other) User.Click(other);
    }
}
