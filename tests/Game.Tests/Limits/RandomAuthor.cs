/*
 * Drives the level editor with random commands and checks that a level reads the same after it is
 * saved and reopened. EditAndCheck creates one author per seed and repeats rounds of EditAndSave
 * on the same growing level, until one reports a fault. A round tries commands from a table, takes
 * a snapshot with Describe, saves, reopens and compares a second snapshot, then looks at the
 * logged errors. The random choices come from one seeded source, so an added or removed draw
 * shifts all that follow it. The history of commands only serves the fault's description.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Scripting;
using Rollendra.Game.Tests.Editor;
using Rollendra.Game.Tests.Scripting;
using Rollendra.Game.Ui;
using ITrigger = Rollendra.Game.Blocks.ITrigger;

namespace Rollendra.Game.Tests.Limits;

/// <summary>Uses the editor's commands in a new level in random order, and checks that everything is still there after each save.</summary>
internal sealed class RandomAuthor : IDisposable
{
    /// <summary>
    /// With more blocks than this, not counting "Start" and "Base", RunRandomCommand only runs
    /// "delete" until the number is back within the limit.
    /// </summary>
    private const int MaxBlocks = 150;

    /// <summary>Messages with which the editor rightly refuses a command.</summary>
    private static readonly string[] refusals = ["Other levels use the open group", "already exists"];

    /// <summary>The refusals and other justified messages, for example about a block with thousands of triangles.</summary>
    private static readonly string[] allowedMessages = [.. refusals, "too large", "Too much lies before the camera"];

    /// <summary>
    /// Field initializers run in this order, so the editor has started before the recorder below
    /// begins to listen, and messages from its start aren't recorded.
    /// </summary>
    private readonly EditorRun editor = new();
    private readonly RepeatedErrors errors = new();
    private readonly PlausibleValues values;
    /// <summary>
    /// Holds refused commands too, and a "SAVE" after each round. The 30 entries that a fault
    /// quotes therefore usually reach back into the round before.
    /// </summary>
    private readonly List<string> history = [];
    private readonly (string Name, Action<SceneObject> Do)[] commands;
    /// <summary>
    /// Shared by the names with the prefixes n, c and r and by the ids in Offer. It only counts up,
    /// even across saves, so no number is handed out twice.
    /// </summary>
    private int nextNumber;

    private RandomAuthor(int seed)
    {
        values = new PlausibleValues(seed);
        var scripts = Utils.CreateDir(Builder.ResourceManager.Path, "scripts").FullName;

        // A script with three attributes.
        File.WriteAllText(Path.Combine(scripts, "Own.json"), ScriptNotation.ToFileContent("Speed:@float= Door:@gameobject= Tint:@color="));
        // The provider loads after the file is written, since the "script" command is only
        // possible once "Own" is among its scripts.
        Builder.ResourceManager.ScriptProvider.Load();

        // Commands that are listed twice are picked twice as often.
        commands =
        [
            ("place", _ => Place(values.Pick(Cards).Key)),
            ("place", _ => Place(values.Pick(Cards).Key)),
            ("place own", _ => Place(values.Pick(Cards.FindAll(card => card.BlockSource != BlockSourceType.BuildIn)).Key)),
            ("contain", _ => Contain()),
            ("move", Move),
            ("drag", Drag),
            ("set", Set),
            ("set", Set),
            ("connect", Connect),
            ("connect", Connect),
            ("add fragment", block => Builder.PrefabProvider.AddFragment(block, values.Pick([.. BlockFragment.DynamicComopnents.Where(
                entry => entry.Key is not ("expose" or "scriptgraph")).Select(entry => entry.Value)]))),
            ("script", block => Builder.PrefabProvider.AddFragment(block, ScriptGraphFragment.FromGraph("Own"))),
            ("offer", Offer),
            ("paint", Paint),
            ("duplicate", _ => Builder.DuplicatePrefab()),
            ("rename", block => block.Name = $"r{nextNumber++}"),
            ("delete", _ => Builder.DeletePrefab()),
            ("drop", block => Hierarchy.DropGameobject(
                block, values.Pick(Builder.AllPrefabs), values.Pick([DragPosition.Before, DragPosition.Middle, DragPosition.After]))),
            ("move out", _ => Hierarchy.MoveNodeOut()),
            ("make card", _ => MakeCard()),
            ("unpack", block => Builder.DeconstructSection(block.GetComponent<Block>()!)),
            ("go back", _ => Builder.SaveLevel(Builder.LoadPrevious)),
            ("use card", _ => UseCard()),
        ];
    }

    /// <summary>
    /// Asks the editor each time instead of keeping the manager, which matters because the level is
    /// reopened between rounds.
    /// </summary>
    private BuilderManager Builder => editor.Builder;

    private static HierarchyView Hierarchy => BuilderUi.Instance.hierarchy;

    /// <summary>
    /// A fresh copy on each call, so a command can add or remove cards while a caller still holds
    /// its list.
    /// </summary>
    private List<PrefabCardData> Cards => [.. Builder.PrefabProvider.AvailablePrefabCards];

    /// <returns>What went wrong, if anything did.</returns>
    public static string? EditAndCheck(int seed, int saves = 5)
    {
        using var author = new RandomAuthor(seed);
        // Each round goes on from the reopened level, so later saves also cover what earlier ones
        // have written and read back.
        for (var save = 0; save < saves; save++)
            if (author.EditAndSave() is { } fault) return $"{fault}, after {string.Join(", ", author.history.TakeLast(30))}";
        return null;
    }

    /// <returns>What a save has changed, or an error; null if all is well.</returns>
    private string? EditAndSave()
    {
        // These are attempts: a command that isn't possible for the chosen block is skipped and
        // not replaced.
        for (var i = 0; i < 20; i++) RunRandomCommand();

        // A group can't be saved without any blocks.
        if (Builder.AllPrefabs.Count == 0) Place("Block");
        editor.Host.Step();
        var before = Describe();
        editor.SaveAndReopen();
        var after = Describe();
        // The union also finds a value that exists on one side only. If a block vanishes, its keys
        // are only in the first snapshot, the second gives null, and that counts as a change.
        var changed = before.Keys.Union(after.Keys).FirstOrDefault(IsChanged);
        history.Add("SAVE");
        // The errors are those of all rounds so far, and a single occurrence is enough. They are
        // only looked at if no value has changed, so a change is reported first.
        return changed is null
            ? errors.All.FirstOrDefault(error => !allowedMessages.Any(error.Contains))
            : $"{changed} was {before.GetValueOrDefault(changed)}, is {after.GetValueOrDefault(changed)}";

        bool IsChanged(string key)
        {
            var (old, now) = (before.GetValueOrDefault(key), after.GetValueOrDefault(key));
            // The space in the search text marks where the block's path ends and the attribute's
            // key begins. All other attributes have to match exactly.
            var isRounded = key.Contains(" transform_") && IsNear(old, now);
            return old != now && !isRounded;
        }
    }

    /// <summary>Whether two positions differ by no more than a rounding error, which saving them may cause.</summary>
    private static bool IsNear(string? before, string? after)
    {
        if (before is null || after is null) return false;
        var numbersBefore = Array.ConvertAll(before.Split(','), NumberText.ReadOrZero);
        var numbersAfter = Array.ConvertAll(after.Split(','), NumberText.ReadOrZero);
        // For example, 1.2345 and 1.234 pass with a difference of 0.0005, while 1.25 and 1.24
        // don't.
        return numbersBefore.Zip(numbersAfter).All(pair => MathF.Abs(pair.First - pair.Second) < 0.0011f);
    }

    /// <summary>Selects a random block and runs a random command on it.</summary>
    private void RunRandomCommand()
    {
        // "Start" and "Base" are never selected here, so they aren't renamed or deleted, but
        // Connect and "drop" can still pick them as targets.
        var blocks = Builder.AllPrefabs.FindAll(block => block.Name is not ("Start" or "Base"));
        var block = blocks.Count > 0 ? values.Pick(blocks) : Place("Block");
        // Has to come before the command: "duplicate", "delete", "move out" and "make card" are
        // given no block and work on the editor's selection.
        Builder.SelectedPrefab.Value = block;
        var (name, command) = blocks.Count > MaxBlocks ? commands.First(command => command.Name == "delete") : values.Pick(commands);
        if (!IsPossible(name, block)) return;
        // Recorded before the command runs, so that the entry shows the name from before a
        // "rename".
        history.Add($"{name} {block.Name}");
        // Only exceptions whose message contains a refusal are swallowed. Any other one leaves
        // EditAndCheck and ends the test.
        try
        {
            command(block);
        }
        catch (Exception error) when (refusals.Any(error.Message.Contains))
        {
        }
    }

    /// <summary>
    /// Keeps out commands whose preconditions fail, such as "place own" without an own card, where
    /// Pick would get an empty list. The names must match those in the command table, because an
    /// unknown name counts as possible.
    /// </summary>
    private bool IsPossible(string command, SceneObject block) => command switch
    {
        "place own" => Cards.Exists(card => card.BlockSource != BlockSourceType.BuildIn),
        "unpack" => block.GetComponent<Block>() is { Group: true },
        "offer" => Block.IsContainer(block) && block.Transform.ChildCount > 0,
        "go back" => !Builder.IsRoot,
        "script" => Builder.ResourceManager.ScriptProvider.Scripts.ContainsKey("Own"),
        _ => true,
    };

    private SceneObject Place(string id) => editor.Place(id, $"n{nextNumber++}");

    private void Contain()
    {
        Builder.CreateContainer();
        // Relies on the new container being the selected object right after its creation.
        editor.Selected!.Name = $"c{nextNumber++}";
        Place("Block");
    }

    private void Move(SceneObject block)
    {
        var transform = block.GetComponent<TransformFragment>()!;
        transform.Position.Value = new Vector3(values.Between(-9, 9), values.Between(0, 3), values.Between(-9, 9));
        transform.Rotation.Value = new Vector3(values.Pick([0, 90, 180, 270]), values.Between(0, 360), values.Pick([0, 45, 90]));
        if (values.OneIn(3)) transform.Scale.Value = new Vector3(values.Between(1, 4), values.Between(1, 4), values.Between(1, 4));
    }

    /// <summary>Drags a gizmo's handle with the mouse, and sometimes takes that back.</summary>
    private void Drag(SceneObject block)
    {
        Builder.tools.Camera.Focus(block);
        // Lets the camera and the gizmo follow the new focus before the handles' positions are
        // read.
        editor.Host.Step();
        var handles = Builder.tools.HandlePositions().Values.ToList();
        if (handles.Count > 0) editor.Drag(values.Pick(handles), new Vector2(values.Between(-90, 90), values.Between(-90, 90)));
        // Happens even if there was no handle to drag, in which case it can undo an earlier
        // command.
        if (values.OneIn(3)) editor.Press(KeyCode.LeftControl, KeyCode.Z);
    }

    private void Set(SceneObject block)
    {
        // Each writable attribute has an even chance of being changed. A null from the generator
        // means that the value can't be typed, and the attribute keeps what it has.
        foreach (var attribute in AttributesOf(block).Where(attribute => !attribute.ReadOnly && values.OneIn(2)))
            if (values.For(attribute, attribute.Value) is { } value) attribute.Value = value;
    }

    /// <summary>Lets all references of a block point to random blocks and triggers.</summary>
    private void Connect(SceneObject block)
    {
        // Collects the triggers of all blocks, including the selected one, so a block may end up
        // connected to itself.
        var triggers = Builder.AllPrefabs.SelectMany(other => other.GetComponents<BlockFragment>())
            .SelectMany(fragment => fragment.Triggers).OfType<Trigger>().ToList();
        foreach (var attribute in AttributesOf(block))
        {
            if (attribute is BlockAttribute<SceneObject>) attribute.Value = values.Pick(Builder.AllPrefabs);
            if (attribute is BlockAttribute<Trigger> && triggers.Count > 0) attribute.Value = values.Pick(triggers);
        }
    }

    /// <summary>Lets a container offer an attribute of one of its blocks as its own.</summary>
    private void Offer(SceneObject container)
    {
        // Must come first, as the binding is stored in this fragment. If no block inside has an
        // attribute to offer, the container keeps the fragment without a new binding.
        Builder.PrefabProvider.AddFragment(container, ExposeFragment.Add);
        // The search includes the container itself, which is filtered out. Fragments without
        // attributes would leave nothing to pick below, and objects that the editor doesn't list
        // aren't blocks of this level's tree.
        var inner = container.GetComponentsInChildren<BlockFragment>()
            .FindAll(fragment => fragment.SceneObject != container && fragment.ListAttributes().Count > 0
                && Builder.AllPrefabs.Contains(fragment.SceneObject));
        if (inner.Count == 0) return;
        var chosen = values.Pick(inner);
        var binding = new AdapterBindings.Binding
        {
            Guid = Builder.PrefabProvider.GuidManager.GetGuid(chosen.SceneObject),
            AttributeId = values.Pick([.. chosen.ListAttributes().Keys]),
        };

        // The id can be any hexadecimal number that isn't used yet.
        var number = nextNumber++;
        // Replaces the whole set of bindings, so a container offers one attribute at a time.
        // Number 5 gives the id "000000c6".
        container.GetComponent<ExposeFragment>()!.BindingAttribute.Value =
            new() { CompositeBindings = [new() { Name = $"Offer {number}", Id = (0xc1 + number).ToString("x8"), Bindings = [binding] }] };
    }

    /// <summary>Gives a block random materials, sometimes a new one.</summary>
    private void Paint(SceneObject block)
    {
        var materials = Builder.ResourceManager.MaterialProvider;
        if (values.OneIn(3))
        {
            var record = LevelMaterial.CreateStandard();
            record.Name = Utils.AlternativeName(materials.TakenNames, "Paint");
            // This number doubles as the material's mark: TextOf describes materials by it, so a
            // mix-up after reopening shows as a change.
            record.GetProperty("_Metallic")!.Value = values.Between(0, 9);
            materials.Add(record);
        }

        if (block.GetComponent<RendererFragment>()?.Materials is { } maps)
            maps.Value = Array.ConvertAll(maps.Value, map => new MaterialMap(map.Key, values.Pick([.. materials.Materials])));
    }

    private void MakeCard()
    {
        Builder.CreateBlock();
        AnswerQuestion();
    }

    /// <summary>Answers an open dialog at random, because nothing else can be done while it's open.</summary>
    private void AnswerQuestion()
    {
        // Gives a dialog time to appear before the search, and the second step lets the answer
        // take effect. Without a dialog, no random number is drawn.
        editor.Host.Step(1);
        if (SceneManager.Find<Dialog>() is { } question) values.Pick(question.Actions).OnSubmit(new());
        editor.Host.Step(1);
    }

    private void UseCard()
    {
        // Options are matched by their exact text, so one that is renamed in the editor is no
        // longer tried.
        string[] uses = ["Edit", "Create Global Block", "Create Custom Resource", "Copy Global block to this Level"];
        var offers = Cards.SelectMany(card => card.Options).Where(option => uses.Contains(option.Text)).ToList();
        if (offers.Count == 0) return;
        var (text, use) = values.Pick(offers);
        history.Add(text);
        use();
        AnswerQuestion();
    }

    /// <summary>
    /// Copies each fragment's list, because setting a value may alter the attributes while the
    /// caller is still looping over them.
    /// </summary>
    private static IEnumerable<IBlockAttribute> AttributesOf(SceneObject block) =>
        block.GetComponents<BlockFragment>().SelectMany(fragment => fragment.Attributes.ToList());

    /// <summary>All values that an author can see, by the path of their block in the level's tree.</summary>
    private SortedDictionary<string, string?> Describe()
    {
        var all = new SortedDictionary<string, string?>(StringComparer.Ordinal);
        // Keys look like "c4.2/n5.0 transform_0_rotation". TextOf goes first, and only when it
        // returns null is the saved form used; its empty text counts as a description, so a dead
        // reference equals an unset one.
        foreach (var fragment in Builder.GetComponentsInChildren<BlockFragment>())
            foreach (var (key, attribute) in fragment is CompositeRenderFragment ? [] : fragment.ListAttributes())
                all[$"{PathOf(fragment)} {key}"] = TextOf(attribute.Value) ?? fragment.Save(attribute);
        return all;
    }

    /// <summary>Describes a value that would be stored as a GUID or a name. Returns null for all other values.</summary>
    private static string? TextOf(object? value) => value switch
    {
        SceneObject other => other.IsAlive && other.GetComponent<BlockContext>() is not null ? PathOf(other.Transform) : "",
        ITrigger trigger => trigger.Component is { IsAlive: true } other ? $"{PathOf(other)} {trigger.Name}" : "",
        Component other => other.IsAlive ? PathOf(other) : "",
        MaterialMap[] maps => string.Join('|', maps.Select(map => $"{map.Name} {map.Material.GetFloat("_Metallic")}")),
        SceneObject[] or AdapterBindings or null => "",
        _ => null,
    };

    private static string PathOf(Component part)
    {
        // Only objects with a BlockContext count, so a part inside a block gets that block's path.
        // The sibling index tells blocks of the same name apart and makes a changed order visible.
        var blocks = part.Transform.GetParents(includeItself: true).Where(parent => parent.GetComponent<BlockContext>() is not null);
        return string.Join('/', blocks.Select(block => $"{block.SceneObject.Name}.{block.SiblingIndex}").Reverse());
    }

    public void Dispose()
    {
        // Stops listening before the editor shuts down, so messages from the shutdown aren't
        // recorded.
        errors.Dispose();
        editor.Dispose();
    }
}
