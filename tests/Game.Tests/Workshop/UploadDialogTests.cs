/*
 * Drives the upload dialog inside a running editor as a user would, by clicking, typing and
 * reading the screen. StartUpload opens the dialog and answers which kind to upload, FillForm
 * enters the texts, and Confirm submits the form and closes the message that follows. The tests
 * also look into the staging folder on disk, to see what was packed and whether it was cleaned up.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Tests.Editor;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using Xunit;

namespace Rollendra.Game.Tests.Workshop;

public sealed class UploadDialogTests : IDisposable
{
    private const string Passed = "THE ITEM PASSED THE CHECKS. NOTHING WAS SENT.";

    private readonly EditorRun editor = new();
    private readonly User user;

    /// <summary>
    /// The user acts on the editor's host, so the editor has to exist first; its field initializer
    /// runs before this.
    /// </summary>
    public UploadDialogTests() => user = new User(editor.Host);

    private static string Staging => Path.Combine(Application.DataFolder, "Temp", "Staging");

    public void Dispose() => editor.Dispose();

    /// <param name="kind">If null, the question is cancelled.</param>
    private void StartUpload(string? kind)
    {
        SceneManager.Find<UploadDialog>()!.Upload();
        user.Find("WHAT DO YOU WANT TO UPLOAD");
        Assert.False(user.Sees("CAMPAIGN"));
        if (kind is null) user.ClickBackground();
        else user.Click(kind);
    }

    /// <summary>
    /// The boxes are told apart by position: name first, then description. A null name keeps what
    /// the form already holds.
    /// </summary>
    private void FillForm(string? name, string description)
    {
        var boxes = SceneManager.Find<EditItemInfoDialog>()!.GetComponentsInChildren<InputBox>();
        if (name is not null) user.Fill(boxes[0], name);
        user.Fill(boxes[1], description);
    }

    /// <summary>
    /// The first check mark submits the form and the second closes the message, so the message has
    /// to be looked for between them.
    /// </summary>
    private void Confirm(string message)
    {
        user.Click(GoogleIcons.check);
        user.Find(message);
        user.Click(GoogleIcons.check);
        Assert.False(user.Sees("UPLOADING..."));
    }

    [Fact]
    public void A_level_can_only_be_uploaded_with_a_complete_form()
    {
        // The refusal is logged as an error too, which would fail the test if it were not
        // announced.
        LoggedErrors.Expect("You need to provide thumbnail");
        StartUpload(kind: null);
        Assert.False(Directory.Exists(Staging));

        StartUpload("LEVEL");
        Confirm("YOU NEED TO PROVIDE THUMBNAIL"); // A new level has none.

        StartUpload("LEVEL");
        var picker = SceneManager.Find<TexturePicker>()!;

        // No picture.
        picker.Value = "block.json";
        Assert.Null(picker.Value);
        // This picture lies outside the level's folder, and it must be a real PNG. Once it is
        // picked and confirmed, the picker holds just the file name.
        var outside = Path.Combine(Application.DataFolder, "mine.png");
        File.WriteAllBytes(outside, new Texture2D(4, 4).ToPng());
        picker.Pick(outside).Forget();
        user.Click(GoogleIcons.check);
        Assert.Equal("mine.png", picker.Value);

        FillForm(name: "Tower", description: "High");
        // The second, empty tag is entered like the first but must leave no chip.
        foreach (var tag in new[] { "hard", "" })
        {
            user.Click(GoogleIcons.add);
            user.Type(tag);
            user.Press(KeyCode.Enter);
        }

        Assert.Equal(["hard"], SceneManager.Find<Chips>()!.Value);
        Confirm(Passed);
        Assert.False(Directory.Exists(Staging));
    }

    [Fact]
    public void A_block_is_packed_with_the_content_of_its_groups_and_a_picture()
    {
        // The global group "Tree" contains "Leaf", which only this level has.
        static TreeNode<SerializedBlock> Holding(SerializedBlock block) => new(null, [new(block)]);
        var blocks = editor.Builder.PrefabProvider.BlockProvider;
        // "Leaf" is created in the level and "Tree" in the global source, so the packed "Tree"
        // would point to a missing group if "Leaf" were not resolved.
        blocks.CreateBlock("Leaf", Holding(new() { ID = "Block" }));
        Context.Instance.GlobalBlockSource.Create("Tree", new BlockGroup { Block = Holding(new() { ID = "Leaf", Group = true }) });

        StartUpload("BLOCK");
        user.Find("[L] Leaf"); // [L]evel
        user.Click("[G] Tree"); // [G]lobal
        Assert.Contains(user.Texts, text => text.StartsWith("SELECTED BLOCK DOES NOT HAVE")); // its own resources
        user.Click(GoogleIcons.check);

        user.Find("THUMBNAIL");
        // Read while the form is still open, because a passed upload removes the folder.
        var staging = new JsonFileStorage(Staging);
        var picture = staging.ReadTexture("thumbnail.jpg")!;
        Assert.Equal(512, picture.Width);
        var background = Style.Editor3;
        // JPEG changes colors slightly, hence the tolerance. The corner pixel shows the
        // background, not the block.
        Assert.Equal(background.b, picture.GetPixel(0, 0).b, 0.03f);

        // "Leaf" is replaced by a container without an id that holds its content.
        var packed = staging.Read<BlockGroup>("block.json")!;
        // AllChildren yields the inner "Block" before its container, whose id is null.
        Assert.Equal(["Block", null], packed.Block!.AllChildren.Select(node => node.Item.ID));
        FillForm(name: null, description: "Green");
        Confirm(Passed);
    }
}
