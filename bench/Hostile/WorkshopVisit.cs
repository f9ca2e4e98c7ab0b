/*
 * Plays a visit to a workshop that a server in the same process provides. The server gets one
 * stocked item and a hook that mutates its replies, and both depend on the case's seed. Visit then
 * leads the game from the menu to the workshop page, lets it search, and downloads the first item
 * found. Waiting goes through Visitor.Until, which plays frames meanwhile, so the referee measures
 * the game during searches and downloads too.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Shell;
using Rollendra.Game.Tests.Limits;
using Rollendra.Game.Workshop;
using Rollendra.Tools.WorkshopServer;

namespace Rollendra.Bench;

/// <summary>A player searches a workshop whose replies are tampered with, then downloads the first item found and plays it.</summary>
internal static class WorkshopVisit
{
    public static HostileCase Of(int seed) => HostileCase.Of($"workshop {seed}", () => new HostileLevel()) with
    {
        Visit = visitor => Visit(seed, visitor),
    };

    private static void Visit(int seed, Visitor visitor)
    {
        using var server = new Server(new ItemFolder(Path.Combine(visitor.Data, "Service")));
        Stock(server.Items, new Random(seed));
        server.Tamper = (request, body) => Mutations.OfReply(request, body, seed);
        Context.Services.WorkshopAddress = server.Address;

        LevelLoader.Instance.LoadMenu();
        visitor.Until(() => SceneManager.FindAll<MenuWorkshop>(includeInactive: true).Count > 0);
        NavigationManager.Instance.Go(SceneManager.FindAll<MenuWorkshop>(includeInactive: true)[0]);
        var model = SceneManager.Find<WorkshopViewModel>()!;
        // A model that hasn't begun to search isn't searching either, so the wait also needs a
        // query that has reached the server.
        visitor.Until(() => server.Requests.Any(request => request.Contains("QueryItems")) && !model.Searching.Value);
        // Mutated replies may leave nothing to download, and the visit then ends early without an
        // error.
        if (model.FoundItems.Value.FirstOrDefault() is not { } item) return;

        var download = SceneManager.Find<WorkshopDownloadDialog>()!.Download(item, forceOverride: false);
        // The download either opens a dialog or ends without one. An open dialog gets its first
        // action submitted, since the download may be waiting for the answer.
        visitor.Until(() => SceneManager.FindAll<Dialog>().Exists(dialog => dialog.IsOpen) || download.IsCompleted);
        SceneManager.FindAll<Dialog>().Find(dialog => dialog.IsOpen)?.Actions[0].OnSubmit(new UiEvent());
        visitor.Until(() => download.IsCompleted);
    }

    private static void Stock(ItemFolder items, Random random)
    {
        var kind = (WorkshopItem.ItemType)random.Next(3);
        var files = items.Put(new StoredItem(1, "Tower") { Type = (int)kind, Version = "1.5.0", Description = "Tall", Tags = ["a", "b"] });
        File.WriteAllBytes(Path.Combine(files, "thumbnail.jpg"), new Texture2D(64, 36).ToJpg());
        if (kind == WorkshopItem.ItemType.Block)
        {
            const string block = """{"Version":"1.5.0","IsGroup":true,"Block":{"Children":[{"Item":{"ID":"Block"}}]}}""";
            File.WriteAllText(Path.Combine(files, "block.json"), block);
            return;
        }

        // A level lies directly in the item's folder. The remaining kind has it in a subfolder,
        // whose name must match the entry in campaign.json.
        var level = kind == WorkshopItem.ItemType.Level ? files : Path.Combine(files, "Level");
        new HostileLevel().WriteInto(level);
        if (level != files) File.WriteAllText(Path.Combine(files, "campaign.json"), """{"Version":"1.5.0","Other":[{"Name":"Level"}]}""");
    }
}
